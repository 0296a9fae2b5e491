import { fork, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import { callProcess } from './process-calls'

const running = new Set<ChildProcess>()
process.on('exit', () => {
  for (const child of running) child.kill('SIGKILL')
})

/** The process that answers one window's native calls. */
export class NativeCalls {
  private child: ChildProcess | undefined

  /** Starts it ahead of the first call, for which the page would have to stand still. */
  prepare(): void {
    this.child ??= start()
  }

  call(name: string, args: unknown[]): Promise<unknown> {
    this.child ??= start()
    return callProcess(this.child, name, args)
  }

  /** A process that hangs in a native call hears nothing else. */
  end(): void {
    this.child?.kill('SIGKILL')
  }
}

function start(): ChildProcess {
  const child = fork(join(import.meta.dirname, 'native-child.js'), { execArgv: [] })
  running.add(child)
  child.on('exit', () => running.delete(child))
  return child
}

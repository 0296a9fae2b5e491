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

  /** Starts the process ahead of the first call: the page stands still while it waits for an answer. */
  prepare(): void {
    this.child ??= start()
  }

  call(name: string, args: unknown[]): Promise<unknown> {
    this.child ??= start()
    return callProcess(this.child, name, args)
  }

  /** Kills the process: while it hangs in a native call it hears no request to end. */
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

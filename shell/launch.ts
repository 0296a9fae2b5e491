import { fork, type ChildProcess } from 'node:child_process'
import type { Commands } from './control'

type Answer = { id: number; result: unknown } | { id: number; error: string }

/** The built application, running in our own desktop shell. */
export interface LaunchedApplication {
  process: ChildProcess
  /** Does what a person does outside the pages: clicks the tray, answers a dialog … */
  command<C extends keyof Commands>(
    command: C,
    ...args: Parameters<Commands[C]>
  ): Promise<Awaited<ReturnType<Commands[C]>>>
}

export function launchApplication(env: NodeJS.ProcessEnv, output: 'inherit' | 'pipe'): LaunchedApplication {
  const child = fork('dist-electron/main/index.js', [], {
    env,
    execArgv: ['--enable-source-maps', '--import', './dist-electron/shell/register.js'],
    stdio: ['ignore', output, output, 'ipc'],
  })
  let lastId = 0
  return {
    process: child,
    command(command, ...args) {
      const id = ++lastId
      return new Promise((resolve, reject) => {
        const stopWaiting = () => {
          child.off('message', receive)
          child.off('exit', fail)
        }
        const fail = () => {
          stopWaiting()
          reject(new Error(`The application ended before it answered '${command}'`))
        }
        const receive = (message: unknown) => {
          const answer = message as Answer
          if (answer.id !== id) return
          stopWaiting()
          if ('error' in answer) reject(new Error(answer.error))
          else resolve(answer.result as never)
        }
        child.on('message', receive)
        child.on('exit', fail)
        child.send({ id, command, args })
      })
    },
  }
}

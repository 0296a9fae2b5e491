import { fork, type ChildProcess } from 'node:child_process'
import type { Commands } from './control'
import { callProcess } from './process-calls'

/** The built application, running in our own desktop shell. */
export interface LaunchedApplication {
  process: ChildProcess
  /** Does what a person does outside the pages: clicks the tray, answers a dialog … */
  command<C extends keyof Commands>(
    command: C,
    ...args: Parameters<Commands[C]>
  ): Promise<Awaited<ReturnType<Commands[C]>>>
}

export function launchApplication(
  env: NodeJS.ProcessEnv,
  /** A number is an open file. */
  output: 'inherit' | 'pipe' | number,
  service = 'dist-electron/main/index.js',
): LaunchedApplication {
  const child = fork(service, [], {
    env,
    execPath: env['KELVANE_SHELL_NODE'] ?? process.execPath,
    execArgv: ['--conditions=kelvane-shell'],
    stdio: ['ignore', output, output, 'ipc'],
  })
  return {
    process: child,
    command: (command, ...args) => callProcess(child, command, args) as never,
  }
}

import spawn from 'cross-spawn'

export interface CommandResult {
  /** Null when a signal ended the program, the time limit's included. */
  code: number | null
  stdout: string
  stderr: string
  timedOut: boolean
}

export interface CommandOptions {
  timeoutMs: number
  /** The whole environment; ours when it is left out. */
  env?: NodeJS.ProcessEnv
  cwd?: string
  /** Ends the program; the call then raises the signal's reason. */
  signal?: AbortSignal
}

export type CommandRunner = (
  program: string,
  args: readonly string[],
  options: CommandOptions,
) => Promise<CommandResult>

/** How long output is read on after the program's end: what it started may hold the pipes open for ever. */
const LAST_OUTPUT_MS = 500

/**
 * Runs a program to its end, without a shell: an argument arrives as it is, whatever it holds.
 * Raises only when the program can't be started.
 */
export const runCommand: CommandRunner = (program, args, { timeoutMs, signal, ...options }) =>
  new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const child = spawn(program, [...args], {
      ...options,
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    const output = { stdout: '', stderr: '' }
    child.stdout?.setEncoding('utf8').on('data', (part: string) => (output.stdout += part))
    child.stderr?.setEncoding('utf8').on('data', (part: string) => (output.stderr += part))
    let timedOut = false
    const end = () => child.kill('SIGKILL')
    const limit = setTimeout(() => {
      timedOut = true
      end()
    }, timeoutMs)
    signal?.addEventListener('abort', end)

    const settle = (finish: () => void) => {
      clearTimeout(limit)
      signal?.removeEventListener('abort', end)
      child.stdout?.destroy()
      child.stderr?.destroy()
      finish()
    }
    child.once('error', error => settle(() => reject(error)))
    child.once('exit', code => {
      const finish = () =>
        settle(() => (signal?.aborted ? reject(signal.reason) : resolve({ code, timedOut, ...output })))
      const patience = setTimeout(finish, LAST_OUTPUT_MS)
      child.once('close', () => {
        clearTimeout(patience)
        finish()
      })
    })
  })

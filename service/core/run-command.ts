import spawn from 'cross-spawn'
import type { Readable } from 'node:stream'

export interface CommandResult {
  /** Null when a signal ended the program, also the one that we send at the time limit. */
  code: number | null
  stdout: string
  stderr: string
  timedOut: boolean
}

export interface CommandOptions {
  timeoutMs: number
  /** The program's whole environment; without it, the program gets ours. */
  env?: NodeJS.ProcessEnv
  cwd?: string
  /** What the program reads. Secrets belong here: other users of the computer can see its arguments. */
  input?: string
  /** Ends the program; the call then raises the signal's reason. */
  signal?: AbortSignal
  /** Called once for an output that is longer than `MAX_OUTPUT_BYTES`: the rest of it is dropped. */
  onCut?: (output: 'stdout' | 'stderr') => void
}

export type CommandRunner = (
  program: string,
  args: readonly string[],
  options: CommandOptions,
) => Promise<CommandResult>

export const MAX_OUTPUT_BYTES = 10 * 1024 * 1024

/** How long output is still read after the program's end: programs it has started may hold the pipes open for ever. */
const LAST_OUTPUT_MS = 500

/**
 * Runs a program to its end, without a shell: an argument arrives as it is, whatever it holds.
 * Raises only when the program can't be started.
 */
export const runCommand: CommandRunner = (program, args, { timeoutMs, signal, onCut, input, ...options }) =>
  new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const child = spawn(program, [...args], {
      ...options,
      windowsHide: true,
      stdio: [input === undefined ? 'ignore' : 'pipe', 'pipe', 'pipe'],
    })
    child.stdin?.on('error', () => undefined).end(input) // it may end without reading
    const stdout = collect(child.stdout, () => onCut?.('stdout'))
    const stderr = collect(child.stderr, () => onCut?.('stderr'))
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
        settle(() => {
          if (signal?.aborted) reject(signal.reason)
          else resolve({ code, timedOut, stdout: stdout(), stderr: stderr() })
        })
      const patience = setTimeout(finish, LAST_OUTPUT_MS)
      child.once('close', () => {
        clearTimeout(patience)
        finish()
      })
    })
  })

/** Keeps reading beyond the limit, so that the program never hangs on a full pipe. Returns a getter of the text. */
function collect(stream: Readable | null, onCut: () => void): () => string {
  const parts: Buffer[] = []
  let room = MAX_OUTPUT_BYTES
  stream?.on('data', (part: Buffer) => {
    if (room < 0) return
    parts.push(part.subarray(0, room))
    room -= part.length
    if (room < 0) onCut()
  })
  return () => Buffer.concat(parts).toString()
}

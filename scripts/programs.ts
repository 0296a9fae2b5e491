import { spawn, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'

/** How long the application may take to quit. */
const QUIT_PATIENCE_MS = 10_000

const running = new Set<ChildProcess>()
process.on('exit', () => running.forEach(program => program.kill()))

/** Has a program end with this script. */
export function endWithScript(program: ChildProcess): void {
  running.add(program)
  program.once('exit', () => running.delete(program))
}

/**
 * Has the application quit, which it does when its channel to this process closes, or in Electron its pipe. Nobody else would
 * end one that hangs: Electron doesn't hear the terminal's signals.
 */
export function letQuit(application: ChildProcess): void {
  if (application.connected) application.disconnect()
  for (const pipe of application.stdio) pipe?.destroy()
  setTimeout(() => application.kill('SIGKILL'), QUIT_PATIENCE_MS).unref()
}

/**
 * Waits for a program's end and returns its exit code. After a failure it waits a moment longer: Ctrl+C may have ended the
 * program, and this script hears of that later.
 */
export function endOf(program: ChildProcess): Promise<number> {
  return new Promise(resolve => {
    program.once('exit', code => (code === 0 ? resolve(code) : setTimeout(resolve, 100, code ?? 1)))
    program.once('error', error => {
      console.error(error.message)
      resolve(1)
    })
  })
}

/** Runs a program of the installed packages and returns its output. If the program fails, its output is shown. */
export async function run(program: string, args: string[]): Promise<string> {
  const child = spawn(join('node_modules', '.bin', program), args, {
    stdio: ['ignore', 'pipe', 'pipe'],
    shell: process.platform === 'win32',
  })
  endWithScript(child)
  let output = ''
  child.stdout.on('data', (part: Buffer) => (output += part))
  child.stderr.on('data', (part: Buffer) => (output += part))
  if ((await endOf(child)) === 0) return output
  console.error(output.trimEnd())
  throw new Error(`${program} ${args.join(' ')} failed`)
}

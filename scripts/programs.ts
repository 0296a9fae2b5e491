import { spawn, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'

const running = new Set<ChildProcess>()
process.on('exit', () => running.forEach(program => program.kill()))

/** Has a program end with this script. */
export function endWithScript<Program extends ChildProcess>(program: Program): Program {
  running.add(program)
  return program.once('exit', () => running.delete(program))
}

/** Runs a program of the installed packages and returns its output. If the program fails, its output is shown. */
export function run(program: string, args: string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = endWithScript(
      spawn(join('node_modules', '.bin', program), args, {
        stdio: ['ignore', 'pipe', 'pipe'],
        shell: process.platform === 'win32',
      }),
    )
    let output = ''
    child.stdout.on('data', (part: Buffer) => (output += part))
    child.stderr.on('data', (part: Buffer) => (output += part))
    child.on('error', reject)
    child.on('exit', code => {
      if (code === 0) return resolve(output)
      console.error(output.trimEnd())
      reject(new Error(`${program} ${args.join(' ')} failed`))
    })
  })
}

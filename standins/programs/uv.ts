/**
 * Stands in for uv, with which the application installs a Python for the agent runtime. It downloads nothing: what
 * it "installs" into the user's home folder runs the computer's own Python, if there is one.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'

const isWindows = process.platform === 'win32'

function interpreterOf(version: string): string {
  const folder = join(homedir(), '.local', 'share', 'uv', 'python', `cpython-${version}`)
  return isWindows ? join(folder, 'python.cmd') : join(folder, 'bin', `python${version}`)
}

function install(interpreter: string): void {
  mkdirSync(dirname(interpreter), { recursive: true })
  const script = isWindows ? '@python %*\r\n' : '#!/bin/sh\nexec python3 "$@"\n'
  writeFileSync(interpreter, script, { mode: 0o755 })
}

function fail(message: string): never {
  console.error(`error: ${message}`)
  process.exit(2)
}

const [group, command, version = '3.12'] = process.argv.slice(2)
const interpreter = interpreterOf(version)
switch (`${group} ${command}`) {
  case 'python find':
    if (!existsSync(interpreter)) fail(`No interpreter found for Python ${version} in managed installations`)
    console.log(interpreter)
    break
  case 'python install':
    install(interpreter)
    console.error(`Installed Python ${version}`)
    break
  default:
    fail(`unrecognized subcommand '${process.argv.slice(2).join(' ')}'`)
}

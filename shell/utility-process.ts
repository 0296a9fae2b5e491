import type { ForkOptions, UtilityProcess, utilityProcess as ElectronsOwn } from 'electron'
import { fork, type ChildProcess } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { createRequire } from 'node:module'
import { constants } from 'node:os'
import { join } from 'node:path'
import { PassThrough } from 'node:stream'
import { pathToFileURL } from 'node:url'
import { app } from './app'

/** How long Chromium waits for a process to end on request before it kills the process. */
const PATIENCE_MS = 2000

type Output = 'pipe' | 'ignore' | 'inherit'

export const utilityProcess: Pick<typeof ElectronsOwn, 'fork'> = {
  fork(modulePath, args, options) {
    if (!app.isReady()) throw new TypeError('utilityProcess cannot be created before app is ready.')
    return new Utility(modulePath, args, options) as unknown as UtilityProcess
  },
}

/** A Node process that behaves like Electron's: `pid` is set only while it runs, and the exit code is always a number. */
class Utility extends EventEmitter {
  pid: number | undefined
  stdout: PassThrough | null
  stderr: PassThrough | null
  readonly #child: ChildProcess

  constructor(modulePath: string, args: string[] = [], options: ForkOptions = {}) {
    super()
    const [stdin, stdout, stderr] = outputsOf(options.stdio)
    if (stdin !== 'ignore') throw new Error('stdin value other than ignore is not supported.')
    this.#child = fork(firstScript.path, [modulePath], {
      // As in Electron, the arguments stand in no command line: every user of the computer could read them there.
      env: { ...(options.env ?? process.env), KELVANE_SHELL_ARGUMENTS: JSON.stringify(args) },
      cwd: options.cwd,
      // Not the caller's own `execArgv`: Electron passes hardly any of them on to Node.
      execArgv: firstScript.execArgv,
      serialization: 'advanced',
      // Nothing is sent through the last pipe: it closes when this process is gone, and then the child ends.
      stdio: ['ignore', stdout, stderr, 'ipc', 'pipe'],
    })
    this.stdout = this.#child.stdout?.pipe(new PassThrough()) ?? null
    this.stderr = this.#child.stderr?.pipe(new PassThrough()) ?? null
    this.#child.once('spawn', () => {
      this.pid = this.#child.pid
      this.emit('spawn')
    })
    this.#child.on('message', message => this.emit('message', message))
    this.#child.once('exit', (code, signal) => this.#end(code ?? constants.signals[signal ?? 'SIGKILL']))
    this.#child.on('error', () => {
      if (this.#child.pid === undefined) this.#end(1) // the child couldn't be started
    })
  }

  postMessage(message: unknown): void {
    this.#child.send(message as object, () => undefined) // the child may end before it has the message
  }

  kill(): boolean {
    if (this.pid === undefined) return false
    const patience = setTimeout(() => this.#child.kill('SIGKILL'), PATIENCE_MS)
    this.#child.once('exit', () => clearTimeout(patience))
    return this.#child.kill()
  }

  /** Output that nobody has read by now is lost. */
  #end(code: number): void {
    this.emit('exit', code)
    this.pid = undefined
    this.stdout?.removeAllListeners()
    this.stderr?.removeAllListeners()
    this.stdout = this.stderr = null
    this.#child.stdout?.destroy()
    this.#child.stderr?.destroy()
  }
}

function outputsOf(stdio: ForkOptions['stdio'] = 'inherit'): Output[] {
  return typeof stdio === 'string' ? ['ignore', stdio as Output, stdio as Output] : stdio
}

/** The built script lies beside this file. Unit tests run its source. */
const firstScript = import.meta.filename.endsWith('.js')
  ? { path: join(import.meta.dirname, 'utility-child.js'), execArgv: [] }
  : {
      path: join(import.meta.dirname, 'utility-child.ts'),
      execArgv: ['--import', pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href],
    }

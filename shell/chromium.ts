import { spawn, spawnSync, type ChildProcess } from 'node:child_process'
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { findChromium } from './find-chromium'

const CLOSE_TIMEOUT_MS = 2000
const LAST_WORDS = 2000

interface Waiting {
  resolve(result: never): void
  reject(error: Error): void
}

interface Message {
  id?: number
  result: never
  error?: { message: string }
  method: string
  params: never
  sessionId?: string
}

type Follower = (method: string, params: never) => void

/**
 * On Linux, Chromium's network process crashes when the locale can't spell a path that it is given. Another one is set only
 * then, since Chromium's own dialogs speak English with it.
 */
function localeFor(args: string[]): { LC_ALL?: string } {
  if (process.platform !== 'linux' || /^\p{ASCII}*$/u.test(args.join(''))) return {}
  // LANG doesn't tell: it may name a locale that isn't installed.
  const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
  return !stdout || stdout.trim() === 'UTF-8' ? {} : { LC_ALL: 'C.UTF-8' }
}

/**
 * One running Chromium, steered through the pipe of its debugging protocol.
 * When this process ends, however it ends, the pipe closes and Chromium goes too.
 */
export class Chromium extends EventEmitter<{
  event: [method: string, params: never]
  /** Without a failure Chromium has been closed, or its last window has. */
  exit: [failure?: Error]
}> {
  private readonly process: ChildProcess
  private readonly commands: Writable
  private readonly waiting = new Map<number, Waiting>()
  /** The key is the session of the page that is followed. */
  private readonly followers = new Map<string, Follower>()
  private lastId = 0

  constructor(args: string[]) {
    super()
    const program = findChromium()
    if (!program) throw new Error('No Chromium was found. Install one, or name it in KELVANE_CHROMIUM.')
    this.process = spawn(program, ['--remote-debugging-pipe', ...args], {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      env: { ...process.env, ...localeFor(args) },
      // Ctrl+C and a closed terminal end the application, which first lets its pages say their last words.
      detached: true,
    })
    this.commands = this.process.stdio[3] as Writable
    this.commands.on('error', () => undefined) // the browser has ended while a command was sent
    this.readMessages(this.process.stdio[4] as Readable)
    // Chromium writes messages all the time; only the last ones before a failure matter.
    let lastWords = ''
    this.process.stderr?.on('data', (words: Buffer) => {
      lastWords = (lastWords + words.toString()).slice(-LAST_WORDS)
    })
    this.process.on('error', error => this.end(error))
    this.process.on('close', code =>
      this.end(new Error(`Chromium has ended with code ${code}${code ? `:\n${lastWords}` : ''}`), code !== 0),
    )
  }

  send<Result = unknown>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    return new Promise((resolve, reject) => {
      if (!this.commands.writable) return reject(new Error('Chromium has ended'))
      const id = ++this.lastId
      this.waiting.set(id, { resolve, reject })
      this.commands.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  /** Calls `hear` for every event of one page. */
  follow(session: string, hear: Follower): void {
    this.followers.set(session, hear)
  }

  kill(): void {
    this.process.kill('SIGKILL')
  }

  /** Lets Chromium finish writing its profile, but kills it when that takes too long. */
  async close(): Promise<void> {
    if (this.process.exitCode !== null || this.process.signalCode !== null) return
    const ended = new Promise<void>(resolve => this.process.once('exit', () => resolve()))
    const patience = setTimeout(() => this.kill(), CLOSE_TIMEOUT_MS)
    this.send('Browser.close').catch(() => undefined) // Chromium may be gone before it has answered
    await ended
    clearTimeout(patience)
  }

  private readMessages(messages: Readable): void {
    let pieces: Buffer[] = []
    messages.on('data', (chunk: Buffer) => {
      let start = 0
      for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
        pieces.push(chunk.subarray(start, end))
        this.receive(Buffer.concat(pieces).toString())
        pieces = []
        start = end + 1
      }
      if (start < chunk.length) pieces.push(chunk.subarray(start))
    })
  }

  private receive(text: string): void {
    const message = JSON.parse(text) as Message
    if (message.id === undefined) return this.tell(message)
    const caller = this.waiting.get(message.id)
    this.waiting.delete(message.id)
    if (message.error) caller?.reject(new Error(message.error.message))
    else caller?.resolve(message.result)
  }

  private tell({ method, params, sessionId }: Message): void {
    if (sessionId) return this.followers.get(sessionId)?.(method, params)
    this.emit('event', method, params)
    if (method === 'Target.detachedFromTarget') {
      this.followers.delete((params as { sessionId: string }).sessionId)
    }
  }

  private end(error: Error, isFailure = true): void {
    for (const caller of this.waiting.values()) caller.reject(error)
    this.waiting.clear()
    this.followers.clear()
    this.emit('exit', isFailure ? error : undefined)
  }
}

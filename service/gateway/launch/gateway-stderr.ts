import { StringDecoder } from 'node:string_decoder'
import { stripVTControlCharacters } from 'node:util'
import { logger } from '../../core/logger'

const MAX_STDERR_LINES = 120
const MAX_DISTINCT_LINES = 1000
const REPORT_EVERY = 50
/** A longer line is cut, so that a program that never ends its line can't fill the memory. */
const MAX_LINE_LENGTH = 64 * 1024

/** What a gateway writes that couldn't start again within its process. The process stays, and never answers. */
const STRANDED = 'Process will stay alive; fix the issue and restart'

/** Lines that don't deserve a warning, by texts that they contain. The first row that fits decides. */
const QUIET_LINES: [level: 'drop' | 'debug', ...parts: string[]][] = [
  ['drop', 'openclaw-control-ui', 'token_mismatch'],
  ['drop', 'closed before connect', 'token mismatch'],
  ['debug', '[ws] closed before connect', 'code=1005'],
  ['debug', 'security warning: dangerous config flags enabled'],
  ['debug', 'ExperimentalWarning'],
  ['debug', 'DeprecationWarning'],
  ['debug', 'Debugger attached'],
  ['debug', 'Config warnings:'],
  ['debug', 'node: --require is not allowed in NODE_OPTIONS'],
]

export function classifyGatewayStderrMessage(line: string): 'drop' | 'debug' | 'warn' {
  return QUIET_LINES.find(([, ...parts]) => parts.every(part => line.includes(part)))?.[0] ?? 'warn'
}

/** Logs the gateway's error output without repeats, and keeps the latest lines, which tell why a start has failed. */
export class GatewayStderr {
  /** The latest lines, including those that aren't logged. */
  recentLines: string[] = []
  readonly #repeats = new Map<string, number>()
  readonly #decoder = new StringDecoder('utf8')
  #rest = ''

  constructor(
    private readonly hideSecrets = (text: string) => text,
    private readonly onStranded = () => {},
  ) {}

  write(chunk: Buffer): void {
    const lines = (this.#rest + this.#decoder.write(chunk)).split(/\r?\n/)
    this.#rest = lines.pop() ?? ''
    for (const line of lines) this.#receive(line)
    if (this.#rest.length > MAX_LINE_LENGTH) this.end()
  }

  /** Takes the text after the last line break as a line: the output has ended, or the line is too long. */
  end(): void {
    this.#receive(this.#rest + this.#decoder.end())
    this.#rest = ''
  }

  #receive(raw: string): void {
    // Some users have every program write in colours.
    const line = this.hideSecrets(stripVTControlCharacters(raw).trim())
    if (!line) return
    this.recentLines.push(line)
    if (this.recentLines.length > MAX_STDERR_LINES) this.recentLines.shift()
    if (line.includes(STRANDED)) this.onStranded()
    const level = classifyGatewayStderrMessage(line)
    if (level === 'drop') return

    const count = (this.#repeats.get(line) ?? 0) + 1
    this.#repeats.set(line, count)
    if (count === 1) {
      logger[level](`[Gateway stderr] ${line}`)
      const [oldest] = this.#repeats.keys()
      if (this.#repeats.size > MAX_DISTINCT_LINES && oldest !== undefined) this.#repeats.delete(oldest)
    } else if (count % REPORT_EVERY === 0) {
      logger.debug(`[Gateway stderr] (suppressed ${count} repeats) ${line}`)
    }
  }
}

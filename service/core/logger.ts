import { app, type App } from 'electron'
import { appendFileSync, mkdirSync } from 'node:fs'
import { appendFile, open, readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { format } from 'node:util'
import type { LogFileInfo } from '#contract/log'
import { ensureWindowsConsoleUtf8 } from './windows-console'

const RING_BUFFER_SIZE = 500
const FLUSH_SIZE_THRESHOLD = 20
const FLUSH_INTERVAL_MS = 500
const READ_CHUNK_BYTES = 64 * 1024

const LEVELS = ['DEBUG', 'INFO', 'WARN', 'ERROR'] as const
const INFO = 1

ensureWindowsConsoleUtf8()

/** The service process's log: console, a ring of recent lines and, once started, the day's file. */
export const logger = createLogger()

export function createLogger() {
  let level = 0
  let logDir: string | null = null
  let logFilePath: string | null = null
  const recentLogs: string[] = []
  let writeBuffer: string[] = []
  /** The batch that is being appended; it counts as unwritten until the append has settled. */
  let inFlight: string[] = []
  let flushTimer: NodeJS.Timeout | undefined

  function write(lineLevel: number, message: string, extras: unknown[]): void {
    if (lineLevel < level) return
    const line = formatLine(lineLevel, message, extras)
    if (lineLevel > INFO) console.error(line)
    else console.log(line)

    recentLogs.push(line)
    if (recentLogs.length > RING_BUFFER_SIZE) recentLogs.shift()
    if (!logFilePath) return
    writeBuffer.push(`${line}\n`)
    scheduleFlush()
  }

  function scheduleFlush(): void {
    if (writeBuffer.length >= FLUSH_SIZE_THRESHOLD) void flushBuffer()
    else if (writeBuffer.length > 0) flushTimer ??= setTimeout(flushBuffer, FLUSH_INTERVAL_MS)
  }

  async function flushBuffer(): Promise<void> {
    clearTimeout(flushTimer)
    flushTimer = undefined
    if (!logFilePath || inFlight.length > 0 || writeBuffer.length === 0) return
    inFlight = writeBuffer
    writeBuffer = []
    // A log that can't be written has nowhere to say so.
    await appendFile(logFilePath, inFlight.join('')).catch(() => {})
    inFlight = []
    scheduleFlush()
  }

  function appendNow(lines: string[]): void {
    if (!logFilePath || lines.length === 0) return
    try {
      appendFileSync(logFilePath, lines.join(''))
    } catch {
      // A log that can't be written has nowhere to say so.
    }
  }

  return {
    debug: (message: string, ...extras: unknown[]) => write(0, message, extras),
    info: (message: string, ...extras: unknown[]) => write(1, message, extras),
    warn: (message: string, ...extras: unknown[]) => write(2, message, extras),
    error: (message: string, ...extras: unknown[]) => write(3, message, extras),

    /** 0 writes everything, 3 only errors. */
    setLevel(lowest: number): void {
      level = lowest
    },

    /** Opens the day's file. Earlier lines aren't added to it: they are only on the console and in the ring. */
    init(application: Pick<App, 'getPath' | 'getVersion' | 'isPackaged'> = app): void {
      try {
        if (application.isPackaged) level = Math.max(level, INFO)
        logDir = join(application.getPath('userData'), 'logs')
        mkdirSync(logDir, { recursive: true })
        const now = new Date().toISOString()
        logFilePath = join(logDir, `tern-wick-${now.slice(0, 10)}.log`)
        // At exit the batch in flight is written again: a doubled line beats a lost one.
        process.on('exit', () => appendNow([...inFlight, ...writeBuffer]))
        const rule = '='.repeat(80)
        const title = `[${now}] === Kelvane Session Start (v${application.getVersion()}) ===`
        appendFileSync(logFilePath, `\n${rule}\n${title}\n${rule}\n`)
      } catch (error) {
        console.error('Failed to initialize logger:', error)
      }
    },

    getLogDir: () => logDir,
    getLogFilePath: () => logFilePath,

    /** The last `count` lines of the ring (all without a count), at or above a level. */
    getRecentLogs(count = 0, minLevel = 0): string[] {
      const lines = recentLogs.filter(line => isAtLeast(line, minLevel))
      return count > 0 ? lines.slice(-count) : lines
    },

    /** The last lines of the current file, read from its end. */
    async readLogFile(tailLines = 200): Promise<string> {
      if (!logFilePath) return '(No log file found)'
      try {
        return await readTail(logFilePath, Math.max(1, Math.floor(tailLines) || 1))
      } catch (error) {
        return `(Failed to read log file: ${String(error)})`
      }
    },

    /** Every day's file, newest first. */
    async listLogFiles(): Promise<LogFileInfo[]> {
      if (!logDir) return []
      const folder = logDir
      try {
        const names = (await readdir(folder)).filter(name => name.endsWith('.log'))
        const files = await Promise.all(names.map(name => describeFile(folder, name)))
        return files.sort((a, b) => b.modified.localeCompare(a.modified))
      } catch {
        return []
      }
    },

    /** Writes the waiting lines at once, for when the process may be about to die. */
    flushLogBufferSync(): void {
      appendNow(writeBuffer)
      writeBuffer = []
    },
  }
}

function formatLine(level: number, message: string, extras: unknown[]): string {
  const head = `[${new Date().toISOString()}] [${LEVELS[level]?.padEnd(5)}] ${message}`
  return extras.length > 0 ? `${head} ${extras.map(renderExtra).join(' ')}` : head
}

function renderExtra(value: unknown): string {
  if (value instanceof Error) return `${value.message}\n${value.stack ?? ''}`
  try {
    if (typeof value === 'object') return JSON.stringify(value, null, 2) ?? ''
  } catch {
    // An object that contains itself has no JSON form.
  }
  return format('%s', value)
}

function isAtLeast(line: string, level: number): boolean {
  if (level <= 0) return true
  if (level === INFO) return !line.includes('] [DEBUG')
  return line.includes('] [ERROR') || (level === 2 && line.includes('] [WARN'))
}

async function readTail(path: string, lines: number): Promise<string> {
  const file = await open(path)
  try {
    const blocks: Buffer[] = []
    let start = (await file.stat()).size
    let missing = lines
    while (start > 0) {
      const length = Math.min(READ_CHUNK_BYTES, start)
      start -= length
      const block = Buffer.alloc(length)
      await file.read(block, 0, length, start)
      // The line break at the end of the file belongs to its last line.
      let end = blocks.length === 0 ? length - 1 : length
      while (end > 0 && (end = block.lastIndexOf('\n', end - 1)) >= 0) {
        if (--missing > 0) continue
        blocks.unshift(block.subarray(end + 1))
        return Buffer.concat(blocks).toString()
      }
      blocks.unshift(block)
    }
    // The blocks are decoded together: a letter may begin in one and end in the next.
    return Buffer.concat(blocks).toString()
  } finally {
    await file.close()
  }
}

async function describeFile(folder: string, name: string): Promise<LogFileInfo> {
  const path = join(folder, name)
  const { size, mtime } = await stat(path)
  return { name, path, size, modified: mtime.toISOString() }
}

import { appendFileSync, readFileSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLogger } from './logger'
import { useTestFolder } from './test-folder'

const userData = useTestFolder()

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

afterEach(() => void vi.restoreAllMocks())

function startLogger(isPackaged = false) {
  const logger = createLogger()
  logger.init({ getPath: () => userData.at(), getVersion: () => '1.2.3', isPackaged })
  const file = logger.getLogFilePath() ?? ''
  return { logger, file, messages: () => readFileSync(file, 'utf8').match(/line \d+/g) ?? [] }
}

test('lines reach the day’s file soon after they were written, and early ones only the ring', async () => {
  const early = createLogger()
  early.info('before the start')
  expect(early.getRecentLogs()).toHaveLength(1)
  expect(await early.readLogFile()).toBe('(No log file found)')

  const { logger, file, messages } = startLogger()
  expect(readFileSync(file, 'utf8')).toMatch(
    /^\n={80}\n\[.*Z\] === Kelvane Session Start \(v1\.2\.3\) ===\n={80}\n$/,
  )
  for (let i = 1; i <= 45; i++) logger.info(`line ${i}`)
  await vi.waitFor(() => expect(messages()).toHaveLength(45), 3000)
  expect(messages().at(-1)).toBe('line 45')
})

test('no line is lost when the process exits during an append', () => {
  const { logger, messages } = startLogger()
  for (let i = 1; i <= 25; i++) logger.info(`line ${i}`)
  const atExit = process.listeners('exit').at(-1)
  atExit?.(0)
  // If the append has reached the file by then, its lines stand there twice.
  expect(new Set(messages()).size).toBe(25)
})

test('a packaged application drops debug lines once it has started', () => {
  const { logger } = startLogger(true)
  logger.debug('hidden')
  logger.warn('shown', { a: 1 }, new Error('broken'), null, 5)
  expect(logger.getRecentLogs()).toHaveLength(1)
  expect(logger.getRecentLogs()[0]).toMatch(
    /^\[.*Z\] \[WARN \] shown \{\n {2}"a": 1\n\} broken\nError: broken\n[^]* null 5$/,
  )
})

test('values without a JSON form never make the caller fail', () => {
  const { logger } = startLogger()
  const ring: Record<string, unknown> = Object.create(null)
  ring.self = ring
  logger.info('ring', ring, Symbol('s'), undefined)
  expect(logger.getRecentLogs()[0]).toContain('Symbol(s) undefined')
})

test('recent lines are the last 500, filtered by level', () => {
  const { logger } = startLogger()
  logger.error('dropped')
  for (let i = 0; i < 498; i++) logger.debug('line')
  logger.warn('careful')
  logger.error('broken')
  expect(logger.getRecentLogs()).toHaveLength(500)
  expect(logger.getRecentLogs(2).join()).toMatch(/careful.*broken/)
  expect([0, 1, 2, 3].map(level => logger.getRecentLogs(0, level).length)).toEqual([500, 2, 2, 1])
})

test('the tail holds whole lines and whole letters, however long the file', async () => {
  const { logger, file } = startLogger()
  const lines = Array.from({ length: 9000 }, (_, i) => `${i} 会议记录`)
  writeFileSync(file, `${lines.join('\n')}\n`)
  expect(await logger.readLogFile(1)).toBe('8999 会议记录\n')
  expect(await logger.readLogFile(0)).toBe('8999 会议记录\n')
  expect(await logger.readLogFile(8000)).toBe(`${lines.slice(1000).join('\n')}\n`)
  expect(await logger.readLogFile(20000)).toBe(`${lines.join('\n')}\n`)
  appendFileSync(file, 'half a line')
  expect(await logger.readLogFile(2)).toBe('8999 会议记录\nhalf a line')
})

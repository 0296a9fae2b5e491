import type { RendererLogEntry } from '#contract/log'
import { logger } from '../core/logger'
import { handle } from '../core/request-channel'

const MAX_MESSAGE_CHARACTERS = 16_000

export function registerLogHandlers(): void {
  handle('log:getRecent', count => logger.getRecentLogs(count))
  handle('log:readFile', lines => logger.readLogFile(lines))
  handle('log:getFilePath', () => logger.getLogFilePath())
  handle('log:getDir', () => logger.getLogDir())
  handle('log:listFiles', () => logger.listLogFiles())
  handle('log:writeFromRenderer', entry => writeFromRenderer(entry))
}

export function writeFromRenderer(
  entry: Partial<RendererLogEntry> | undefined,
  log: Pick<typeof logger, RendererLogEntry['level']> = logger,
): void {
  const { level, message, context } = entry ?? {}
  if (typeof message !== 'string' || message.trim() === '') return
  const write = level === 'warn' || level === 'info' || level === 'debug' ? log[level] : log.error
  const extras = context === undefined ? [] : [context]
  write(`[renderer] ${message.slice(0, MAX_MESSAGE_CHARACTERS)}`, ...extras)
}

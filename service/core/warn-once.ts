import { logger } from './logger'

const warned = new Set<string>()

/** Logs a warning only the first time: for a fault that would repeat it again and again. */
export function warnOnce(message: string): void {
  if (!warned.has(message)) logger.warn(message)
  warned.add(message)
}

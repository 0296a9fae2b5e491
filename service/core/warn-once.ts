import { logger } from './logger'

const warned = new Set<string>()

/** For what is wrong each time, and worth telling once in the life of the process. */
export function warnOnce(message: string): void {
  if (!warned.has(message)) logger.warn(message)
  warned.add(message)
}

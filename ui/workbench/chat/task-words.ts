import { isRecord } from '../../base/read-record'

/** The task's id and name, which may have brackets of its own. Lines of the runtime's log, which people quote, lack the name. */
const MARK = /^\[cron:[^\s\]]+ (?:[^[\]]|\[[^\]]*\])*\] /
const INSTRUCTIONS = '\nCurrent time: '

/**
 * What a scheduled task asks of its agent, without the instructions that the runtime puts behind it. Undefined for any
 * other message. Today's runtime notes where a message comes from; earlier ones put a mark before a task's words.
 */
export function wordsOfTask({ role, provenance }: Record<string, unknown>, text: string): string | undefined {
  const isNoted = isRecord(provenance) && provenance.sourceTool === 'cron'
  const isMarked = role === 'user' && MARK.test(text)
  if (!isNoted && !isMarked) return undefined
  const end = text.lastIndexOf(INSTRUCTIONS)
  return text.slice(0, end < 0 ? undefined : end).replace(MARK, '')
}

import type { ChatMessage } from './chat-message'
import { MEDIA_REFERENCE } from './message-files'

/** A message's text as people read it, without what the runtime has put around it; `messageText` has all of it. */
export function shownText({ role, content }: ChatMessage): string {
  const texts = content.flatMap(block => (block.type === 'text' && block.text.trim() ? [block.text] : []))
  const text = texts.join('\n\n')
  return role === 'user' ? cleanUserMessageText(text) : text.replace(FINAL_TAGS, '').trim()
}

const FINAL_TAGS = /^\s*<final>\s*|\s*<\/final>\s*$/gi

/** What the runtime puts around a user's words. The order counts: removing one part may uncover the next. */
const ENVELOPE = [
  MEDIA_REFERENCE,
  /\s*\[media attached:[^\]]*\]/g,
  /\s*\[message_id:\s*[^\]]+\]/g,
  // Who writes, and where.
  /^(?:(?:Conversation info|Sender)\s*\([^)]*\):\s*(?:```[a-z]*\n[^]*?```|\{[^]*?\})\s*)+/i,
  // What has happened since the last message. People quote such lines, too, but leave no two blank lines behind them.
  /^System: \[\d{4}-.*\n(?:System: .*\n)*\n(?=\n|Read HEARTBEAT)\s*/,
  // With these words the runtime wakes the agent now and then.
  /^Read HEARTBEAT\.md if it exists[^]*\nCurrent time: .*$/,
  /^\[(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun)\s+\d{4}-\d{2}-\d{2}\s+\d{2}:\d{2}[^\]]+\]\s*/i,
]

export const cleanUserMessageText = (text: string): string =>
  ENVELOPE.reduce((rest, part) => rest.replace(part, ''), text).trim()

export const thinkingOf = ({ content }: ChatMessage): string =>
  content
    .map(block => (block.type === 'thinking' ? block.thinking.trim() : ''))
    .filter(Boolean)
    .join('\n\n')

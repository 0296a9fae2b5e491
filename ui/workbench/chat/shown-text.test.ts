/*
 * Passes raw records through readMessage and shownText together and compares the text that people
 * get to see. The first table covers both roles, and some of its rows must come out unchanged, to
 * catch patterns that remove too much. The second covers scheduled tasks, where the role has to be
 * corrected as well.
 */
import { expect, test } from 'vitest'
import { readMessage } from './chat-message'
import { shownText } from './shown-text'

// In the row with "Low" the System block goes first, which uncovers the heartbeat words, and
// nothing is left. The row with 磁盘满了 has a single blank line after it, so it counts as the user's
// own quotation and stays.
test.each([
  ['user', '[Fri 2026-04-03 10:12 GMT+2] hello\n[message_id: 7]', 'hello'],
  ['user', 'Conversation info (untrusted): \n```json\n{"a": 1}\n```\n\nWhen?', 'When?'],
  ['user', 'Conversation info (x): {"a": 1} When?', 'When?'],
  [
    'user',
    'Conversation info (untrusted):\n```json\n{"a": 1}\n```\n\nSender (untrusted):\n```json\n{"name": "王小明 😀"}\n```\n\n预算是多少？',
    '预算是多少？',
  ],
  [
    'user',
    'System: [2027-01-03 13:11 UTC] Node\nSystem: connected\n\n\n[Sun 2027-01-03 13:11 UTC] When?',
    'When?',
  ],
  ['user', 'System: [2027-01-03 13:11 UTC] Low\n\nRead HEARTBEAT.md if it exists (…).\nCurrent time: …', ''],
  [
    'user',
    'System: [2027-01-03 13:11 UTC] 磁盘满了\n\n为什么？',
    'System: [2027-01-03 13:11 UTC] 磁盘满了\n\n为什么？',
  ],
  ['user', 'Read HEARTBEAT.md if it exists, please', 'Read HEARTBEAT.md if it exists, please'],
  ['user', 'Look\n[media attached: /a] b/c.png (image/png) | /a] b/c.png]', 'Look'],
  ['user', '[cron:7-a] delivery failed. Why?', '[cron:7-a] delivery failed. Why?'],
  ['assistant', '<final>Yes.</final>', 'Yes.'],
  [
    'assistant',
    [
      { type: 'text', text: 'One' },
      { type: 'text', text: ' ' },
      { type: 'text', text: 'Two' },
    ],
    'One\n\nTwo',
  ],
])('what people see of a message of role %s: %s', (role, content, shown) => {
  const message = readMessage({ role, content })
  // Without a message this compares undefined, which fails even where the expected text is empty.
  expect(message && shownText(message)).toBe(shown)
})

const INSTRUCTIONS =
  'Current time: Sunday\nReference UTC: 2027-01-03 13:02 UTC\n\nNobody is present to clarify.'

// The task's own words hold a "Current time:" line too, so a cut at the first such line would lose
// it.
test.each([
  ['user', '[cron:7-a 早报 [重要] 🌅] 总结新闻\nCurrent time: none\n' + INSTRUCTIONS, {}],
  ['assistant', '总结新闻\nCurrent time: none\n' + INSTRUCTIONS, { provenance: { sourceTool: 'cron' } }],
])('a scheduled task asks in its user’s words, although the role is %s', (role, content, more) => {
  const message = readMessage({ role, content, ...more })
  expect(message?.role).toBe('user')
  expect(message && shownText(message)).toBe('总结新闻\nCurrent time: none')
})

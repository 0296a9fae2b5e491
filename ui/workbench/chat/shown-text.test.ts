import { expect, test } from 'vitest'
import { readMessage } from './chat-message'
import { shownText } from './shown-text'

test.each([
  ['user', '[Fri 2026-04-03 10:12 GMT+2] hello\n[message_id: 7]', 'hello'],
  ['user', 'Conversation info (untrusted): \n```json\n{"a": 1}\n```\n\nWhen?', 'When?'],
  ['user', 'Conversation info (x): {"a": 1} When?', 'When?'],
  ['user', 'Look\n[media attached: /a] b/c.png (image/png) | /a] b/c.png]', 'Look'],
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
  expect(message && shownText(message)).toBe(shown)
})

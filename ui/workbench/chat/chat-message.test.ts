/*
 * Checks how raw messages of the runtime are read: calls of tools, their answers, hidden messages
 * and times. Each case starts from `readMessage`, and its result goes on to the helper under test.
 */
import { expect, test } from 'vitest'
import { isHiddenMessage, readMessage, toolCallsOf } from './chat-message'
import { mergeToolStatuses } from './tool-status'

/**
 * The cast lets a result that may be undefined through the type check.
 */
const calls = (message: object) => toolCallsOf(readMessage(message) as never)

test('a tool’s call is the same however a provider writes it', () => {
  const call = { type: 'toolCall', id: 'c', name: 'read', input: { path: '/a' } }
  const block = { id: 'c', name: 'read' }
  const given = [
    { content: [{ type: 'tool_use', ...block, input: { path: '/a' } }] },
    { content: [{ type: 'toolCall', ...block, arguments: { path: '/a' } }] },
    { content: '', tool_calls: [{ id: 'c', function: { name: 'read', arguments: '{"path": "/a"}' } }] },
  ]
  for (const message of given) expect(calls(message)).toEqual([call])
  // Arguments that break off aren't JSON and stay a string, a missing id is replaced by the name,
  // and entries without a name are dropped.
  expect(calls({ toolCalls: [{ name: 'read', arguments: '{"half' }, { name: '' }, null] })).toEqual([
    { ...call, id: 'read', input: '{"half' },
  ])
})

// The long answer is cut to 157 characters and three dots, 160 in all.
test.each([
  [{ details: { status: 'failed', duration: '1200' } }, { status: 'error', durationMs: 1200 }],
  [{ isError: true }, { status: 'error' }],
  [{ content: ' one \n\n two\nthree' }, { status: 'completed', summary: 'one / two' }],
  [{ content: 'x'.repeat(200) }, { summary: `${'x'.repeat(157)}...` }],
  [{ details: { error: 'ENOENT' } }, { summary: 'ENOENT' }],
])('a tool’s answer %j shows as %j', (answer, status) => {
  const read = readMessage({ role: 'toolResult', toolCallId: 'c', toolName: 'read', ...answer })?.toolResult
  const running = { id: 'c', name: 'read', status: 'running' } as const
  const [merged] = mergeToolStatuses([running], read ? [read] : [], 'completed')
  expect(merged).toMatchObject({ id: 'c', name: 'read', ...status })
  // A late update doesn't set an ended tool running again.
  expect(mergeToolStatuses(merged ? [merged] : [], [running], 'running')).toEqual([merged])
})

// The role `user` alone would show it; the provenance turns the role into `system`.
test('what the runtime says to the agent in the user’s name isn’t shown', () => {
  const provenance = { kind: 'internal_system', sourceTool: 'main_session_restart_recovery' }
  const message = readMessage({ role: 'user', content: '[System] Go on', provenance })
  expect(message && isHiddenMessage(message)).toBe(true)
})

test('a time that makes no sense is read as unknown', () => {
  // 1.7e9 is read as seconds and becomes 1.7e12, while 1e12 already counts as milliseconds.
  // `Date.UTC` counts months from 0, so 3 is April.
  const times = [1e12, 1.7e9, '2026-04-03T10:00:00Z', 1e300, 'soon', -5, null]
  const read = times.map(timestamp => readMessage({ timestamp })?.timestamp)
  expect(read).toEqual([1e12, 1.7e12, Date.UTC(2026, 3, 3, 10), 0, 0, 0, 0])
})

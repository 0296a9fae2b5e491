import { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import type { GatewayEvents } from '../gateway-events'
import { handleMessage } from './gateway-messages'
import { PendingRequests } from './pending-requests'

/** Returns the answer that request "r1" gets, and the events that are emitted. */
async function receive(message: unknown) {
  const pending = new PendingRequests()
  const answer = pending.add('r1', 1000, 'late').catch(String)
  const events = new EventEmitter<GatewayEvents>()
  const seen: unknown[] = []
  for (const name of ['notification', 'message', 'chat:message', 'channel:status', 'error'] as const)
    events.on(name, (payload: unknown) => seen.push([name, payload]))
  handleMessage(message, pending, events)
  if (pending.size > 0) {
    pending.rejectAll(new Error('none'))
    return seen
  }
  return answer
}

const res = { type: 'res', id: 'r1' }
test.each<[unknown, unknown]>([
  [{ ...res, ok: true, payload: 0 }, 0],
  [
    { ...res, ok: true },
    { ...res, ok: true },
  ],
  [{ ...res, ok: false }, 'Error: Unknown error'],
  [{ ...res, error: 'denied' }, 'Error: "denied"'],
  [{ ...res, error: { message: 'no such session' } }, 'Error: no such session'],
  [{ ...res, error: { message: '', code: 7 } }, 'Error: {"message":"","code":7}'],
  [{ jsonrpc: '2.0', id: 'r1', result: [1] }, [1]],
  [{ jsonrpc: '2.0', id: 'r1', error: 'denied' }, 'Error: denied'],
])('%j answers the request with %j', async (message, answer) =>
  expect(await receive(message)).toEqual(answer),
)

const late = { ...res, id: 'r0', ok: true }
const notification = { jsonrpc: '2.0', method: 'error', params: {} }
test.each<[unknown, unknown[]]>([
  [{ type: 'event', event: 'tick' }, []],
  [{ type: 'event', event: 'chat', payload: 1 }, [['chat:message', { message: 1 }]]],
  [{ type: 'event', event: 'channel.status', payload: 1 }, [['channel:status', 1]]],
  [{ type: 'event', event: 'agent', payload: 1 }, [['notification', { method: 'agent', params: 1 }]]],
  [
    notification,
    [
      ['notification', notification],
      ['error', new Error('Gateway error')],
    ],
  ],
  [late, [['message', late]]],
  [null, []],
])('%j is passed on as %j', async (message, events) => expect(await receive(message)).toEqual(events))

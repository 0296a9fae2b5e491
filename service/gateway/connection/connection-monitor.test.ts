import { EventEmitter } from 'node:events'
import type { WebSocket } from 'ws'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { logger } from '../../core/logger'
import { monitorConnection } from './connection-monitor'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('a silent gateway is pinged on, and its third miss in a row is reported in place of a ping', async () => {
  const seen: string[] = []
  const note = (what: string) => void seen.push(`${performance.now() / 1000} s: ${what}`)
  vi.spyOn(logger, 'warn').mockImplementation(note)
  const socket = Object.assign(new EventEmitter(), { readyState: 1, OPEN: 1, ping: () => note('ping') })
  const getStatus = () => ({ state: 'running' as const, port: 18789, pid: 7 })
  monitorConnection(socket as unknown as WebSocket, getStatus, () => undefined)
  await vi.advanceTimersByTimeAsync(180_000)
  expect(seen).toEqual([
    '30 s: ping',
    '60 s: Gateway heartbeat missed (1/3, timeout=12000ms)',
    '60 s: ping',
    '90 s: Gateway heartbeat missed (2/3, timeout=12000ms)',
    '90 s: ping',
    '120 s: Gateway heartbeat missed (3/3, timeout=12000ms)',
    expect.stringContaining('3 consecutive pong misses (timeout=12000ms, pid=7, state=running)'),
    '150 s: ping',
    '180 s: Gateway heartbeat missed (4/3, timeout=12000ms)',
    '180 s: ping',
  ])
})

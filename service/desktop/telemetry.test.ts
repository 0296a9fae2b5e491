import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { createGunzip } from 'node:zlib'
import { afterAll, expect, test, vi } from 'vitest'
import { getSetting, setSetting } from '../core/settings'
import { captureTelemetryEvent, initTelemetry, shutdownTelemetry } from './telemetry'

interface Sent {
  event: string
  distinct_id: string
  properties: Record<string, unknown>
}

/** The analytics service, which notes what it is told. */
const received: Sent[] = []
const server = createServer(async (request, response) => {
  const zipped = request.headers['content-encoding'] === 'gzip'
  const { batch } = (await json(zipped ? request.pipe(createGunzip()) : request)) as { batch: Sent[] }
  received.push(...batch)
  response.end('{}')
}).listen(0, '127.0.0.1')

const folder = mkdtempSync(join(tmpdir(), 'telemetry-'))
vi.stubEnv('XDG_CONFIG_HOME', folder)
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

/** The events of one run of the application, which ends when so many have arrived. */
async function run(count: number, apiKey = 'key'): Promise<Sent[]> {
  received.length = 0
  await initTelemetry({ apiKey, host: `http://127.0.0.1:${(server.address() as AddressInfo).port}` })
  captureTelemetryEvent('gateway_reconnect', { arch: 'own' })
  await vi.waitFor(() => expect(received).toHaveLength(count), 20_000)
  await shutdownTelemetry()
  captureTelemetryEvent('too late')
  return [...received]
}
const names = (events: Sent[]) => events.map(({ event }) => event)

test('the installation is reported once and each start again, under the same id of the computer', async () => {
  const first = await run(3)
  expect(names(first)).toEqual(['app_installed', 'app_opened', 'gateway_reconnect'])
  expect(first[1]?.properties).toMatchObject({ $os: process.platform, arch: process.arch })
  expect(first[2]?.properties).toMatchObject({ $os: process.platform, arch: 'own' })

  const second = await run(2)
  expect(names(second)).toEqual(['app_opened', 'gateway_reconnect'])
  expect(new Set([...first, ...second].map(event => event.distinct_id))).toEqual(
    new Set([await getSetting('machineId')]),
  )
})

test('nothing is sent without a key, or when the user doesn’t allow it', async () => {
  expect(await run(0, '')).toEqual([])
  await setSetting('telemetryEnabled', false)
  expect(await run(0)).toEqual([])
})

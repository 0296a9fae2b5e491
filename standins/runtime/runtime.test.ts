/*
 * Tests the handshake with its pairings, the doctor and the scheduled tasks by calling their
 * functions directly, without a running gateway. They work on real files in a temporary home
 * folder, which the tests share, as they do one key pair and one gateway whose `emit` is a mock.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Gateway, JsonObject } from './capability'
import { configuration, findFaults, readConfig } from './configuration'
import { admit } from './handshake'
import { pairings } from './pairings'
import { writeRecord } from './runtime-folder'
import { scheduledTasks } from './scheduled-tasks'

const home = mkdtempSync(join(tmpdir(), 'runtime-'))
beforeAll(() => void vi.stubEnv('HOME', home))
afterAll(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

const { publicKey, privateKey } = generateKeyPairSync('ed25519')
/**
 * The export of an Ed25519 key is a fixed header followed by the 32 bytes of the key itself.
 */
const rawKey = publicKey.export({ type: 'spki', format: 'der' }).subarray(-32)
/**
 * The device's id is the hash of its raw key.
 */
const id = createHash('sha256').update(rawKey).digest('hex')

/** A connect request. Its signature is made over the request's own values, except for those in `signed`. */
function request(signed: JsonObject = {}, client: JsonObject = { id: 'gateway-client', mode: 'ui' }) {
  const signedAt = Date.now()
  const fields = { version: 'v2', id, client: client.id, mode: client.mode, role: 'operator' }
  const rest = { scopes: 'operator.admin', signedAt, token: 'secret', nonce: 'n' }
  // A key that `signed` replaces keeps its place, so the order of the values stays:
  // v2|id|gateway-client|ui|operator|operator.admin|time|secret|n. With { role: 'other' } just the
  // fifth value differs.
  const text = Object.values({ ...fields, ...rest, ...signed }).join('|')
  return {
    minProtocol: 3,
    maxProtocol: 4,
    client,
    auth: { token: 'secret' },
    role: 'operator',
    scopes: ['operator.admin'],
    device: {
      id,
      publicKey: rawKey.toString('base64url'),
      signature: sign(null, Buffer.from(text), privateKey).toString('base64url'),
      signedAt,
      nonce: 'n',
    },
  }
}

const gateway: Gateway = { config: {}, emit: vi.fn<Gateway['emit']>() }
const ask = (method: string, params: JsonObject = {}) => pairings.methods?.[method]?.(params, gateway)

test.each(['version', 'id', 'client', 'mode', 'role', 'scopes', 'signedAt', 'token', 'nonce'])(
  'a signature over another %s is refused',
  field => {
    // The request itself stays as it should be and only the signed text differs, so nothing but
    // the check of the signature can refuse it.
    expect(() => admit(request({ [field]: 'other' }), 'n', 'secret', gateway)).toThrow('signature invalid')
  },
)

test('the application is let in; another device waits until a person has decided', async () => {
  expect(() => admit(request(), 'n', 'another', gateway)).toThrow('token mismatch')
  expect(() => admit(request(), 'another', 'secret', gateway)).toThrow('nonce mismatch')
  // The same key pair as the application's, so also the same device id. The phone is refused below
  // only because none of the calls before has got as far as pairing that id.
  const phone = request({}, { id: 'phone', mode: 'node', displayName: 'Mira’s phone' })
  expect(() => admit(phone, 'n', 'secret', gateway)).toThrow('pairing required')
  expect(gateway.emit).toHaveBeenLastCalledWith(
    'device.pair.requested',
    expect.objectContaining({ deviceId: id }),
  )

  const { pending } = ask('device.pair.list') as { pending: JsonObject[] }
  expect(pending).toMatchObject([{ displayName: 'Mira’s phone' }])
  ask('device.pair.approve', { requestId: pending[0]?.requestId })
  // The very same request now passes, since the approval has moved the device's id to the paired
  // ones.
  expect(admit(phone, 'n', 'secret', gateway)).toEqual({ scopes: ['operator.admin'] })
})

test('the doctor takes out what the runtime does not know, and switches off a skill', async () => {
  // Anything may stand below a channel or below `reset`, so none of these deeper keys counts as
  // unknown.
  const sound = {
    channels: { telegram: { accounts: { default: { botToken: 't' } } } },
    session: { reset: { idleMinutes: 1 } },
  }
  // One unknown key at the root and one inside a known object, to cover both forms of the message.
  writeRecord('openclaw.json', { ...sound, colour: 'blue', gateway: { mode: 'local', speed: 9 } })
  const doctor = configuration.commands?.['doctor']
  expect(findFaults(readConfig()).map(({ words }) => words)).toEqual([
    '<root>: Unrecognized key: "colour"',
    'gateway: Unrecognized key: "speed"',
  ])
  expect(await doctor?.([])).toBe(1)
  expect(await doctor?.(['--fix'])).toBe(0)
  // The configuration had no `skills` before: the doctor adds this entry as it mends the rest.
  const skills = { entries: { camsnap: { enabled: false } } }
  expect(readConfig()).toEqual({ ...sound, gateway: { mode: 'local' }, skills })
  expect(await doctor?.([])).toBe(0)
})

test('a scheduled task runs when it is due, and tells when it will run next', async () => {
  // Only the clock and the intervals are faked. The run's own wait comes from node:timers/promises
  // and takes real time, which is why `waitFor` is needed below. The faking has to precede
  // `begin`, which sets the interval.
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 8, 59), toFake: ['Date', 'setInterval'] })
  scheduledTasks.begin?.(gateway)
  const schedule = { kind: 'cron', expr: '0 9 * * *' }
  const payload = { kind: 'agentTurn', message: 'News' }
  const call = (method: string, params: JsonObject) => scheduledTasks.methods?.[method]?.(params, gateway)
  const { id } = call('cron.add', { name: 'Briefing', schedule, payload }) as JsonObject
  expect(() => call('cron.add', { name: 'x', schedule: { kind: 'cron', expr: 'soon' } })).toThrow(
    'CronPattern',
  )
  // From 8:59 this goes just past 9:00, with two seconds to spare for the round that looks for due
  // jobs once a second.
  await vi.advanceTimersByTimeAsync(62_000)
  const summary = expect.stringContaining('News') as string
  const isDone = () => expect(call('cron.runs', { id })).toMatchObject({ entries: [{ summary }] })
  await vi.waitFor(isDone, { timeout: 5000 })
  const { jobs } = call('cron.list', {}) as { jobs: JsonObject[] }
  // The next run is counted from after this one, hence 9:00 on the following day.
  expect(jobs.find(job => job.id === id)).toMatchObject({
    state: { lastStatus: 'ok', nextRunAtMs: new Date(2027, 0, 2, 9).getTime() },
  })
  vi.useRealTimers()
})

import { createPublicKey, verify } from 'node:crypto'
import {
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import { generateIdentity, loadOrCreateDeviceIdentity, signDevicePayload } from './device-identity'
import { useTestFolder } from '../../core/test-folder'

const folder = useTestFolder()
let file: string
beforeEach(() => {
  file = folder.at('identity.json')
})

const store = (value: unknown) => writeFileSync(file, JSON.stringify(value))
const stored = () => JSON.parse(readFileSync(file, 'utf8')) as Record<string, unknown>

test('an installation makes its identity once, in a file that only the user can read', async () => {
  const identity = await loadOrCreateDeviceIdentity(file)
  expect(await loadOrCreateDeviceIdentity(file)).toEqual(identity)
  expect(identity.deviceId).toMatch(/^[0-9a-f]{64}$/)
  expect(statSync(file).mode & 0o777).toBe(0o600)
  expect(readFileSync(file, 'utf8')).toMatch(/\n}\n$/)

  const signature = Buffer.from(signDevicePayload(identity.privateKeyPem, 'words'), 'base64url')
  expect(verify(null, Buffer.from('words'), createPublicKey(identity.publicKeyPem), signature)).toBe(true)
})

test('a device id that doesn’t belong to the key is corrected, and everything else in the file stays', async () => {
  const { deviceId, ...keys } = generateIdentity()
  store({ version: 1, deviceId: 'wrong', ...keys, note: 'mine' })
  expect(await loadOrCreateDeviceIdentity(file)).toEqual({ deviceId, ...keys })
  expect(stored()).toEqual({ version: 1, deviceId, ...keys, note: 'mine' })
})

const whole = { version: 1, ...generateIdentity() }
test.each([
  ['another version', { ...whole, version: 2 }],
  ['a missing key', { ...whole, publicKeyPem: undefined }],
  ['a damaged private key', { ...whole, privateKeyPem: whole.privateKeyPem.replace('M', '?') }],
  ['keys that do not belong together', { ...whole, privateKeyPem: generateIdentity().privateKeyPem }],
])('a file with %s gives way to a new identity and is kept', async (_, content) => {
  store(content)
  const { deviceId } = await loadOrCreateDeviceIdentity(file)
  expect(deviceId).not.toBe(whole.deviceId)
  expect(stored()['deviceId']).toBe(deviceId)
  const [kept = ''] = readdirSync(folder.at()).filter(name => name.includes('unusable'))
  expect(JSON.parse(readFileSync(folder.at(kept), 'utf8'))).toEqual(JSON.parse(JSON.stringify(content)))
})

test.skipIf(process.platform === 'win32').each<[string, () => void, string]>([
  ['a folder', () => mkdirSync(file), 'Not a file'],
  ['a device', () => symlinkSync('/dev/null', file), 'Not a file'],
  ['a file on a drive that isn’t mounted', () => symlinkSync('/unmounted/identity.json', file), 'ENOENT'],
])('%s in the identity’s place isn’t replaced', async (_what, make, complaint) => {
  make()
  const { ino } = lstatSync(file)
  await expect(loadOrCreateDeviceIdentity(file)).rejects.toThrow(complaint)
  expect(lstatSync(file)).toMatchObject({ ino })
  expect(readdirSync(folder.at())).toEqual(['identity.json'])
})

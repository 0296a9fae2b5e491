/*
 * Checks which emails make clearCredential delete a stored password, with the home folder replaced
 * by a temporary one before the first save.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { clearCredential, hasCredential, saveCredential } from './saved-credential'

const folder = mkdtempSync(join(tmpdir(), 'credential-'))
vi.stubEnv('HOME', folder)
vi.stubEnv('XDG_CONFIG_HOME', folder)
afterAll(() => rmSync(folder, { recursive: true }))

// The leading space and the capital in the second email must not keep it from matching.
test.each([
  ['ben@kelvane.test', true],
  [' Ada@kelvane.test', false],
  [undefined, false],
])('Ada’s password outlives the deletion of %s: %s', async (email, stays) => {
  await saveCredential('ada@kelvane.test', 'Welcome1!')
  await clearCredential(email)
  expect(await hasCredential()).toBe(stays)
})

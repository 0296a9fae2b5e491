import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Chromium would offer to keep every typed password, in a bubble over the application. No switch turns that off. */
export function keepNoPasswords(profile: string): void {
  const folder = join(profile, 'Default')
  const file = join(folder, 'Preferences')
  let preferences: object = {}
  try {
    preferences = JSON.parse(readFileSync(file, 'utf8')) as object
  } catch {
    // There is no file at the first start, and Chromium itself replaces one that it can't read.
  }
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  writeFileSync(file, JSON.stringify({ ...preferences, credentials_enable_service: false }), { mode: 0o600 })
}

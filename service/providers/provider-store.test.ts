import { app } from 'electron'
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { readProviders } from './provider-store'

useRuntimeHome()

// Windows lets only administrators make links.
test.skipIf(process.platform === 'win32')(
  'the accounts of an earlier version are there though the store can’t be written',
  () => {
    const folder = app.getPath('userData')
    mkdirSync(folder, { recursive: true })
    // The copy that a write makes first would have too long a name.
    const long = 'x'.repeat(240)
    writeFileSync(join(folder, long), '{"providers": {"p": {"id": "p", "type": "google"}}}')
    symlinkSync(long, join(folder, 'pendrix-providers.json'))
    expect(readProviders().accounts).toMatchObject([{ id: 'p', vendorId: 'google' }])
  },
)

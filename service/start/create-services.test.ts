import { session } from 'electron'
import { chmodSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { createServices } from './create-services'

const home = useRuntimeHome()

test('a changed proxy is used though Telegram’s can’t be stored, and the user is told', async () => {
  home.store({ channels: { telegram: { botToken: 'a' } } })
  chmodSync(home.at('.openclaw/openclaw.json'), 0o400)
  const setProxy = vi.spyOn(session.defaultSession, 'setProxy')
  const { settingsChanges } = createServices()
  const saved = settingsChanges.change({ proxyEnabled: true, proxyServer: 'proxy.test:1' })
  await expect(saved).rejects.toThrow('Telegram')
  expect(setProxy).toHaveBeenCalledWith(expect.objectContaining({ mode: 'fixed_servers' }))
})

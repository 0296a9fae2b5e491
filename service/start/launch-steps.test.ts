import { expect, test, vi } from 'vitest'
import { DEFAULT_SETTINGS } from '#contract/app-settings'
import { createAgent } from '../agents-channels/agents'
import { saveChannel } from '../agents-channels/channels'
import { useRuntimeHome } from '../agents-channels/runtime-home'
import { logger } from '../core/logger'
import type { StoredSettings } from '../core/settings'
import { LAUNCH_STEPS } from './launch-steps'

const home = useRuntimeHome()
const CONFIG = '.openclaw/openclaw.json'
const settings = { ...DEFAULT_SETTINGS, gatewayToken: 'secret' } as StoredSettings

async function prepareLaunch(): Promise<string> {
  for (const step of LAUNCH_STEPS) await step(settings)
  return home.read(CONFIG)
}

test('a launch keeps everything that was saved, and a second one finds nothing to do', async () => {
  const gateway = {
    getStatus: () => ({ state: 'stopped', port: 1 }) as const,
    debouncedReload: vi.fn<() => void>(),
    debouncedRestart: vi.fn<() => void>(),
  }
  home.store({ mine: [1], session: { idleMinutes: 5 } })
  await createAgent('Sales')
  await saveChannel(gateway, 'telegram', { botToken: '1:a', allowedUsers: '7' }, 'default')
  await saveChannel(gateway, 'telegram', { botToken: '1:b', allowedUsers: '8' }, 'sales')
  await saveChannel(gateway, 'qqbot', { appId: '7' })
  const { plugins: _, ...saved } = home.stored() as Record<string, unknown>

  const text = await prepareLaunch()
  expect(JSON.parse(text)).toMatchObject(saved)
  expect(await prepareLaunch()).toBe(text)
  const again = await saveChannel(gateway, 'qqbot', { appId: '7' })
  expect(home.read(CONFIG)).toBe(text)
  expect(again).toEqual({ success: true, noChange: true })
  expect(home.read(CONFIG)).toBe(text)
})

test('a document with a stray comma stays as it is, and the log tells it', async () => {
  const warn = vi.spyOn(logger, 'warn')
  const text = '{"channels": {"telegram": {"botToken": "1:a"}},}'
  home.write(CONFIG, text)
  expect(await prepareLaunch()).toBe(text)
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('stays as it is'), expect.anything())
})

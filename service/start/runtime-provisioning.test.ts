/*
 * Checks that a failed attempt to store an account's key doesn't keep the gateway from being
 * started.
 */
import { mkdirSync, symlinkSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { GatewayManager } from '../gateway/manager'
import { createProviderService } from '../providers/provider-service'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { startGateway } from './runtime-provisioning'

const home = useRuntimeHome()

test('the gateway also starts when the keys of new accounts can’t be written', async () => {
  home.write('node_modules/openclaw/package.json', {})
  // The folder of agents leads to a disk that isn't there.
  mkdirSync(home.at('.openclaw'))
  symlinkSync(home.at('gone'), home.at('.openclaw/agents'))
  const providers = createProviderService(new GatewayManager([]))
  // Awaited first, so that the gateway is started only after the failure has really happened.
  await expect(providers.createAccount({ id: 'a', vendorId: 'openai' }, 'sk-1')).rejects.toThrow('ENOENT')
  const start = vi.fn<() => Promise<void>>()
  // The resolved promise stands for a finished deployment of agents, so startGateway goes straight
  // on to its check for the runtime.
  await startGateway({ start }, Promise.resolve())
  expect(start).toHaveBeenCalled()
})

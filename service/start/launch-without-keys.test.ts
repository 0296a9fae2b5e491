/*
 * Makes the creation of an account fail on a folder that can't be written, then runs the launch
 * steps in order and checks what is stored for the provider.
 */
import { mkdirSync, symlinkSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { getAllSettings } from '../core/settings'
import { createProviderService } from '../providers/provider-service'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { LAUNCH_STEPS } from './launch-steps'

const home = useRuntimeHome()

test.skipIf(process.platform === 'win32')(
  'the gateway is also launched when the keys of new accounts can’t be written',
  async () => {
    // The folder of agents leads to a disk that isn't there.
    mkdirSync(home.at('.openclaw'))
    symlinkSync(home.at('gone'), home.at('.openclaw/agents'))
    const providers = createProviderService({
      getStatus: () => ({ state: 'stopped', port: 1 }),
      debouncedReload: vi.fn<() => void>(),
      debouncedRestart: vi.fn<() => void>(),
    })
    // Proves that the broken link took effect. Had the account been created normally, the steps
    // below would be tested without the failure.
    await expect(providers.createAccount({ id: 'a', vendorId: 'openai' }, 'sk-1')).rejects.toThrow('ENOENT')
    const settings = await getAllSettings()
    for (const step of LAUNCH_STEPS) await step(settings)
    // Stored is this name, not the key 'sk-1' given above.
    expect(home.stored('models', 'providers', 'openai', 'apiKey')).toBe('OPENAI_API_KEY')
  },
)

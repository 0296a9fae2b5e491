import { logger } from '../core/logger'
import { handle } from '../core/request-channel'
import { requireUv, setupManagedPython } from '../gateway/python/managed-python'
import { findUv } from '../gateway/python/uv'
import { outcomeOf } from './outcome'

export function registerUvHandlers(): void {
  handle('uv:check', () => findUv() !== undefined)
  handle('uv:install-all', async () => {
    const outcome = await outcomeOf(async () => {
      requireUv()
      await setupManagedPython()
    })
    if (!outcome.success) logger.error('Failed to setup uv/python:', outcome.error)
    return outcome
  })
}

import { errorText } from '#contract/error-text'
import { deleteSession } from '../chat-sessions/delete-session'
import { handle } from '../core/request-channel'
import { logger } from '../core/logger'
import type { Doors } from './operations'

export function registerSessionHandlers({ gatewayManager }: Pick<Doors, 'gatewayManager'>): void {
  handle('session:delete', async sessionKey => {
    try {
      await deleteSession(sessionKey, gatewayManager)
      return { success: true } as const
    } catch (error) {
      logger.warn(`[session:delete] ${sessionKey} was not deleted:`, error)
      return { success: false, error: errorText(error) } as const
    }
  })
}

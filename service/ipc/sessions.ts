import { errorText } from '#contract/error-text'
import { deleteSession } from '../chat-sessions/delete-session'
import { handle } from '../core/request-channel'
import { logger } from '../core/logger'

export function registerSessionHandlers(): void {
  handle('session:delete', async sessionKey => {
    try {
      await deleteSession(sessionKey)
      return { success: true } as const
    } catch (error) {
      logger.warn(`[session:delete] ${sessionKey} was not deleted:`, error)
      return { success: false, error: errorText(error) } as const
    }
  })
}

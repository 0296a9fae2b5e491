import { deleteSession, SessionRefusal } from '../chat-sessions/delete-session'
import { Refusal, routeGroup } from './route-group'

export const handleSessionRoutes = routeGroup({
  'POST /api/sessions/delete': async ({ services, readBody }) => {
    const { sessionKey } = await readBody()
    try {
      await deleteSession(sessionKey as string, services.gatewayManager)
      return { success: true }
    } catch (error) {
      throw error instanceof SessionRefusal ? new Refusal(error.status, error.message) : error
    }
  },
})

import { clearAuthSession, loadAuthSession, saveAuthSession } from '../account/auth-session'
import { isOwnRequest } from '../core/own-requests'
import { parseJsonBody, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

const AUTH_SESSION_PATH = '/api/auth/session'

/** The stored sign-in opens everything a user has in the cloud, so only the application's own requests get it. */
export const handleAuthSessionRoutes: RouteHandler = async (request, response, address) => {
  if (address.pathname !== AUTH_SESSION_PATH) return false
  const { method } = request
  if (!isOwnRequest(request)) {
    sendPrivateJson(response, 403, { success: false, error: 'auth session route is main-process only' })
  } else if (method === 'GET') {
    sendPrivateJson(response, 200, (await loadAuthSession()) ?? { token: null, user: null })
  } else if (method === 'PUT') {
    const { token, user } = ((await parseJsonBody(request)) ?? {}) as { token?: unknown; user?: unknown }
    await saveAuthSession({ token: typeof token === 'string' ? token : '', user })
    sendPrivateJson(response, 200, { success: true })
  } else if (method === 'DELETE') {
    await clearAuthSession()
    sendPrivateJson(response, 200, { success: true })
  } else {
    sendPrivateJson(response, 405, { success: false, error: `Method ${method} not allowed` })
  }
  return true
}

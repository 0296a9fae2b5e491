import { logger } from '../core/logger'
import { sendJson } from './json-http'
import type { RouteHandler } from './route-handler'

const DEFAULT_TAIL_LINES = 100

export const handleLogRoutes: RouteHandler = async (request, response, address) => {
  if (request.method !== 'GET') return false
  switch (address.pathname) {
    case '/api/logs': {
      const lines = Number(address.searchParams.get('tailLines') || DEFAULT_TAIL_LINES)
      const content = await logger.readLogFile(Number.isFinite(lines) ? lines : DEFAULT_TAIL_LINES)
      sendJson(response, 200, { content })
      return true
    }
    case '/api/logs/dir':
      sendJson(response, 200, { dir: logger.getLogDir() })
      return true
    case '/api/logs/files':
      sendJson(response, 200, { files: await logger.listLogFiles() })
      return true
    default:
      return false
  }
}

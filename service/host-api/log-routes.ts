/*
 * Answers with the end of the log, the log folder and the list of log files, all taken from the
 * logger.
 */
import { logger } from '../core/logger'
import { routeGroup } from './route-group'

const DEFAULT_TAIL_LINES = 100

export const handleLogRoutes = routeGroup({
  'GET /api/logs': async ({ query }) => {
    // A missing or empty value gives 100 through `||`, and `abc` becomes NaN and gives 100 below;
    // the text `0` is truthy and stays 0.
    const lines = Number(query.get('tailLines') || DEFAULT_TAIL_LINES)
    return { content: await logger.readLogFile(Number.isFinite(lines) ? lines : DEFAULT_TAIL_LINES) }
  },
  'GET /api/logs/dir': () => ({ dir: logger.getLogDir() }),
  'GET /api/logs/files': async () => ({ files: await logger.listLogFiles() }),
})

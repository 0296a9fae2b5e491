import { getRecentTokenUsageHistory } from '../token-usage/token-usage-history'
import { routeGroup } from './route-group'

export const handleUsageRoutes = routeGroup({
  'GET /api/usage/recent-token-history': ({ query }) => {
    const limit = query.get('limit')?.trim()
    const withContent = query.get('content') !== 'false'
    return getRecentTokenUsageHistory({ limit: limit ? Number(limit) : undefined, withContent })
  },
})

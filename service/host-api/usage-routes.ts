import { getRecentTokenUsageHistory, getTokenUsageContent } from '../token-usage/token-usage-history'
import { Refusal, routeGroup } from './route-group'

export const handleUsageRoutes = routeGroup({
  'GET /api/usage/recent-token-history': ({ query, services }) => {
    const limit = query.get('limit')?.trim()
    const withContent = query.get('content') !== 'false'
    return getRecentTokenUsageHistory({
      limit: limit ? Number(limit) : undefined,
      withContent,
      gateway: services.gatewayManager,
    })
  },
  'GET /api/usage/content': async ({ query }) => {
    const [agentId = '', sessionId = '', timestamp = ''] = ['agentId', 'sessionId', 'timestamp'].map(
      name => query.get(name) ?? '',
    )
    const content = await getTokenUsageContent({ agentId, sessionId, timestamp })
    if (content === undefined) throw new Refusal(404, 'This call is in no transcript any more')
    return { content }
  },
})

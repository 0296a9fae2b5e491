/*
 * Answers the HTTP requests about agents and about the channels assigned to them. A handler
 * changes the stored agents first, then schedules a refresh of the gateway, and returns the new
 * snapshot without waiting for that refresh. If the change fails, no refresh is scheduled.
 * Deleting an agent differs: `deleteAgent` gets the gateway manager itself.
 */
import type { AgentsSnapshot } from '#contract/agents'
import {
  assignChannelToAgent,
  createAgent,
  deleteAgent,
  removeChannelFromAgent,
  updateAgentName,
} from '../agents-channels/agents'
import { listAgentsSnapshot } from '../agents-channels/agents-snapshot'
import { scheduleGatewayChannelSaveRefresh, scheduleGatewayReload } from '../agents-channels/gateway-refresh'
import { logger } from '../core/logger'
import { syncAllProviderAuthToRuntime } from '../providers/provider-runtime-sync'
import { routeGroup } from './route-group'
import type { RouteHandler } from './route-handler'

const answer = (snapshot: AgentsSnapshot) => ({ success: true as const, ...snapshot })

const routes = routeGroup({
  'GET /api/agents': async () => answer(await listAgentsSnapshot()),
  'POST /api/agents': async ({ services, readBody }) => {
    const { name, inheritWorkspace } = await readBody()
    // Only the literal true counts; a missing value or the text "true" means false.
    const snapshot = await createAgent(name, { inheritWorkspace: inheritWorkspace === true })
    // Gives the new agent the keys of all providers. The answer doesn't wait for that.
    syncAllProviderAuthToRuntime().catch((error: unknown) => {
      // The agent exists by now, so a failure is logged and doesn't spoil the answer. Without this
      // handler it would be an unhandled rejection.
      logger.warn('[agents] Failed to sync provider auth after agent creation:', error)
    })
    scheduleGatewayReload(services.gatewayManager, 'the creation of an agent')
    return answer(snapshot)
  },
  'PUT /api/agents/*/channels/*': async ({ services, params: [agentId = '', channelType = ''] }) => {
    const snapshot = await assignChannelToAgent(agentId, channelType)
    scheduleGatewayChannelSaveRefresh(services.gatewayManager, channelType, 'a channel got another agent')
    return answer(snapshot)
  },
  'PUT /api/agents/*': async ({ services, params: [agentId = ''], readBody }) => {
    const snapshot = await updateAgentName(agentId, (await readBody()).name)
    scheduleGatewayReload(services.gatewayManager, 'an agent got another name')
    return answer(snapshot)
  },
  'DELETE /api/agents/*/channels/*': async ({ services, params: [agentId = '', channelType = ''] }) => {
    const snapshot = await removeChannelFromAgent(agentId, channelType)
    scheduleGatewayChannelSaveRefresh(services.gatewayManager, channelType, 'an agent lost a channel')
    return answer(snapshot)
  },
  'DELETE /api/agents/*': async ({ services, params: [agentId = ''] }) =>
    answer(await deleteAgent(services.gatewayManager, agentId)),
})

/** Below "/api/agents" only "<agent>" and "<agent>/channels/<type>" are known. Empty segments don't count. */
export const handleAgentRoutes: RouteHandler = async (request, response, address, services) => {
  // Dropping empty segments makes "/api//agents/x/" the same as "/api/agents/x".
  const segments = address.pathname.split('/').filter(Boolean)
  // Three segments reach as far as the agent, five as far as a channel type. A path with four, or
  // with another word in fourth place, gives false before the routes are asked.
  const isKnown = segments.length <= 3 || (segments.length === 5 && segments[3] === 'channels')
  // The address is rebuilt from the segments, which also drops its query string.
  return isKnown && routes(request, response, new URL(`/${segments.join('/')}`, address), services)
}

import type { ChannelValidation } from '#contract/messaging-channels'
import { assignChannelAccountToAgent, clearChannelBinding } from '../agents-channels/agents'
import { refused } from '../agents-channels/bot-credentials'
import { buildChannelAccountsView } from '../agents-channels/channel-accounts-view'
import {
  deleteChannelAccountConfig,
  getChannelFormValues,
  setChannelDefaultAccount,
} from '../agents-channels/channel-config'
import { validateChannelConfig, validateChannelCredentials } from '../agents-channels/channel-validation'
import { deleteChannel, saveChannel, switchChannel } from '../agents-channels/channels'
import { scheduleGatewayChannelSaveRefresh } from '../agents-channels/gateway-refresh'
import { isJsonObject, trimmedText, type JsonObject } from '../core/json-object'
import { listConfiguredChannels } from '../runtime-files/configured-channels'
import { listDeliveryTargets } from '../scheduled-tasks/delivery-targets'
import { Refusal, routeGroup, type Call } from './route-group'

interface ChannelRequest {
  channelType: string
  /** Undefined when the request names no account. */
  accountId: string | undefined
  agentId: string
  /** The fields of the channel's form, as the user filled it in. */
  config: JsonObject
  enabled: boolean
}

export const handleChannelRoutes = routeGroup({
  'GET /api/channels/configured': async () => ({ success: true, channels: await listConfiguredChannels() }),
  'GET /api/channels/accounts': async ({ services }) => ({
    success: true,
    channels: await buildChannelAccountsView(services.gatewayManager),
  }),
  'GET /api/channels/targets': async ({ services, query }) => ({
    success: true,
    targets: await listDeliveryTargets(
      services.gatewayManager,
      query.get('channelType') ?? '',
      query.get('accountId') ?? undefined,
    ),
  }),
  'PUT /api/channels/default-account': accountChange(({ channelType, accountId }) =>
    setChannelDefaultAccount(channelType, accountId),
  ),
  'PUT /api/channels/binding': accountChange(({ channelType, accountId, agentId }) =>
    assignChannelAccountToAgent(agentId, channelType, accountId),
  ),
  'DELETE /api/channels/binding': accountChange(({ channelType, accountId }) =>
    clearChannelBinding(channelType, accountId),
  ),
  'POST /api/channels/config/validate': validation(({ channelType }) => validateChannelConfig(channelType)),
  'POST /api/channels/credentials/validate': validation(({ channelType, config }) =>
    validateChannelCredentials(channelType, config),
  ),
  'POST /api/channels/whatsapp/start': async ({ services, readBody }) => {
    const { accountId } = await readBody()
    await services.whatsAppLoginManager.start(trimmedText(accountId) || undefined)
    return { success: true }
  },
  'POST /api/channels/whatsapp/cancel': ({ services }) => {
    services.whatsAppLoginManager.stop()
    return { success: true }
  },
  'POST /api/channels/config': async ({ services, readBody }) => {
    const { channelType, config, accountId } = await readChannelRequest(readBody)
    const saved = await saveChannel(services.gatewayManager, channelType, config, accountId)
    if (!saved.success) throw new Refusal(500, saved.error)
    return saved
  },
  'PUT /api/channels/config/enabled': async ({ services, readBody }) => {
    const { channelType, enabled } = await readChannelRequest(readBody)
    await switchChannel(services.gatewayManager, channelType, enabled)
    return { success: true }
  },
  'GET /api/channels/config/*': {
    private: async ({ params: [channelType = ''], query }) => ({
      success: true,
      values: await getChannelFormValues(channelType, query.get('accountId') || undefined),
    }),
  },
  'DELETE /api/channels/config/*': async ({ services, params: [channelType = ''], query }) => {
    const { gatewayManager } = services
    const accountId = query.get('accountId')
    if (accountId) {
      await deleteChannelAccountConfig(channelType, accountId)
      scheduleGatewayChannelSaveRefresh(gatewayManager, channelType, `an account of ${channelType} is gone`)
    } else {
      await deleteChannel(gatewayManager, channelType)
    }
    return { success: true }
  },
})

/** A route that changes one account of a channel, then has the gateway read its configuration again. */
function accountChange(change: (request: ChannelRequest) => Promise<unknown>) {
  return async ({ services, readBody, request }: Call) => {
    const fields = await readChannelRequest(readBody)
    await change(fields)
    const reason = `${request.method} ${request.url} (${fields.channelType})`
    scheduleGatewayChannelSaveRefresh(services.gatewayManager, fields.channelType, reason)
    return { success: true as const }
  }
}

/** A route that checks a channel. If the check itself fails, the answer has the form of a failed validation. */
function validation(check: (request: ChannelRequest) => Promise<ChannelValidation>) {
  return async ({ readBody }: Call) => {
    try {
      return { success: true as const, ...(await check(await readChannelRequest(readBody))) }
    } catch (error) {
      throw new Refusal(500, String(error), refused(String(error)))
    }
  }
}

async function readChannelRequest(readBody: Call['readBody']): Promise<ChannelRequest> {
  const { channelType, accountId, agentId, config, enabled } = await readBody()
  if (!trimmedText(channelType)) throw new Error('channelType is required')
  return {
    channelType: trimmedText(channelType),
    accountId: trimmedText(accountId) || undefined,
    agentId: trimmedText(agentId),
    config: isJsonObject(config) ? config : {},
    enabled: enabled === true,
  }
}

import type { Reply } from '#contract/channels'
import { CHANNEL_TYPES, lookUpChannel, type ChannelValidation } from '#contract/messaging-channels'
import { refused } from '../agents-channels/bot-credentials'
import { getChannelConfig, getChannelFormValues } from '../agents-channels/channel-config'
import { validateChannelConfig, validateChannelCredentials } from '../agents-channels/channel-validation'
import { deleteChannel, saveChannel, switchChannel } from '../agents-channels/channels'
import { handle } from '../core/request-channel'
import { listConfiguredChannels } from '../runtime-files/configured-channels'
import type { Doors } from './operations'
import { outcomeOf } from './outcome'

/** The messaging channels' default accounts, and WhatsApp's sign-in. */
export function registerChannelHandlers({ gatewayManager, whatsAppLoginManager }: Doors): void {
  handle('channel:saveConfig', async (channelType, form): Promise<Reply<'channel:saveConfig'>> => {
    const saved = await saveChannel(gatewayManager, channelType, form).catch(failure)
    if (!saved.success || !lookUpChannel(CHANNEL_TYPES, channelType)?.needsPlugin) return saved
    return { success: true, pluginInstalled: true }
  })
  handle('channel:getConfig', channelType =>
    outcomeOf(async () => ({ config: await getChannelConfig(channelType) })),
  )
  handle('channel:getFormValues', channelType =>
    outcomeOf(async () => ({ values: await getChannelFormValues(channelType) })),
  )
  handle('channel:deleteConfig', channelType => outcomeOf(() => deleteChannel(gatewayManager, channelType)))
  handle('channel:listConfigured', () =>
    outcomeOf(async () => ({ channels: await listConfiguredChannels() })),
  )
  handle('channel:setEnabled', (channelType, enabled) =>
    outcomeOf(() => switchChannel(gatewayManager, channelType, enabled)),
  )
  handle('channel:validate', channelType => validated(() => validateChannelConfig(channelType)))
  handle('channel:validateCredentials', (channelType, form) =>
    validated(() => validateChannelCredentials(channelType, form)),
  )
  handle('channel:requestWhatsAppQr', accountId => outcomeOf(() => whatsAppLoginManager.start(accountId)))
  handle('channel:cancelWhatsAppQr', () => outcomeOf(async () => whatsAppLoginManager.stop()))
}

const failure = (error: unknown) => ({ success: false, error: String(error) }) as const

async function validated(
  check: () => Promise<ChannelValidation>,
): Promise<ChannelValidation & { success: boolean }> {
  try {
    return { success: true, ...(await check()) }
  } catch (error) {
    return { success: false, ...refused(String(error)) }
  }
}

/** The messaging channels that the application knows, by the agent runtime's names for them. */
export const CHANNEL_TYPES = {
  telegram: { name: 'Telegram', needsPlugin: false },
  discord: { name: 'Discord', needsPlugin: false },
  whatsapp: { name: 'WhatsApp', needsPlugin: false },
  dingtalk: { name: 'DingTalk', needsPlugin: true },
  wecom: { name: 'WeCom', needsPlugin: true },
  feishu: { name: 'Feishu / Lark', needsPlugin: true },
  qqbot: { name: 'QQ Bot', needsPlugin: false },
  signal: { name: 'Signal', needsPlugin: false },
  imessage: { name: 'iMessage', needsPlugin: false },
  matrix: { name: 'Matrix', needsPlugin: false },
  line: { name: 'LINE', needsPlugin: false },
  msteams: { name: 'Microsoft Teams', needsPlugin: false },
  googlechat: { name: 'Google Chat', needsPlugin: false },
  mattermost: { name: 'Mattermost', needsPlugin: false },
} as const satisfies Record<string, { name: string; needsPlugin: boolean }>

export type ChannelType = keyof typeof CHANNEL_TYPES

export const isChannelType = (channelType: string): channelType is ChannelType =>
  Object.hasOwn(CHANNEL_TYPES, channelType)

/** A table's entry for a channel type. Undefined for a type that only the agent runtime knows. */
export const lookUpChannel = <Table extends Readonly<Record<ChannelType, unknown>>>(
  table: Table,
  channelType: string,
): Table[ChannelType] | undefined => (isChannelType(channelType) ? table[channelType] : undefined)

/**
 * The channels for which the application brings no plugin along: the agent runtime has them built in, or fetches a plugin
 * by itself. For Slack the application has no form.
 */
export const BUILTIN_CHANNEL_IDS: readonly string[] = [
  ...Object.keys(CHANNEL_TYPES).filter(type => !lookUpChannel(CHANNEL_TYPES, type)?.needsPlugin),
  'slack',
]

/** The fields of a channel's form, as the user filled it in. */
export type ChannelForm = Record<string, unknown>

export type ChannelConnection = 'connected' | 'error' | 'disconnected'

/** One bot or app through which agents answer on a messaging platform. */
export interface ChannelAccountView {
  accountId: string
  name: string
  configured: boolean
  connected: boolean
  running: boolean
  linked: boolean
  lastError?: string
  status: ChannelConnection
  isDefault: boolean
  /** The agent that answers; absent when none is bound. */
  agentId?: string
}

export interface ChannelView {
  channelType: string
  defaultAccountId: string
  status: ChannelConnection | 'connecting'
  /** The default account first. */
  accounts: ChannelAccountView[]
}

/** Warnings alone leave a channel valid. */
export interface ChannelValidation {
  valid: boolean
  errors: string[]
  warnings: string[]
  /** What the platform says about the bot. */
  details?: { botUsername?: string; botId?: string; guildName?: string; channelName?: string }
}

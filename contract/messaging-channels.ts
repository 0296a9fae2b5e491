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

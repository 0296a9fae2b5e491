/** A field of a channel's form. Its texts stand in the dictionary, below the channel's type and the field's key. */
export interface ChannelField {
  /** Of the channel's configuration. */
  key: string
  type: 'text' | 'password'
  required: boolean
  /** The runtime also takes the value from this environment variable. */
  envVar?: string
}

interface ChannelMeta {
  connectionType: 'token' | 'qr' | 'webhook'
  configFields: readonly ChannelField[]
  /** The runtime needs a plugin for it. */
  isPlugin?: boolean
}

const text = (key: string, envVar?: string): ChannelField => ({
  key,
  type: 'text',
  required: true,
  ...(envVar && { envVar }),
})
const secret = (key: string, envVar?: string): ChannelField => ({ ...text(key, envVar), type: 'password' })
const optional = (key: string): ChannelField => ({ ...text(key), required: false })

const token = (...configFields: ChannelField[]): ChannelMeta => ({ connectionType: 'token', configFields })
const plugin = (...configFields: ChannelField[]): ChannelMeta => ({
  ...token(...configFields),
  isPlugin: true,
})

/** How the messaging channels are connected, by the runtime's name for them. */
export const CHANNEL_META: Readonly<Record<string, ChannelMeta>> = {
  qqbot: token(text('appId'), secret('clientSecret')),
  dingtalk: plugin(
    text('clientId'),
    secret('clientSecret'),
    optional('robotCode'),
    optional('corpId'),
    optional('agentId'),
  ),
  wecom: plugin(text('botId'), secret('secret')),
  telegram: token(secret('botToken', 'TELEGRAM_BOT_TOKEN'), text('allowedUsers')),
  discord: token(secret('token', 'DISCORD_BOT_TOKEN'), text('guildId'), optional('channelId')),
  whatsapp: { connectionType: 'qr', configFields: [] },
  signal: token(text('phoneNumber')),
  feishu: plugin(text('appId', 'FEISHU_APP_ID'), secret('appSecret', 'FEISHU_APP_SECRET')),
  imessage: token(text('serverUrl'), secret('password')),
  matrix: plugin(text('homeserver'), secret('accessToken')),
  line: plugin(
    secret('channelAccessToken', 'LINE_CHANNEL_ACCESS_TOKEN'),
    secret('channelSecret', 'LINE_CHANNEL_SECRET'),
  ),
  msteams: plugin(text('appId', 'MSTEAMS_APP_ID'), secret('appPassword', 'MSTEAMS_APP_PASSWORD')),
  googlechat: { connectionType: 'webhook', configFields: [text('serviceAccountKey')] },
  mattermost: plugin(text('serverUrl'), secret('botToken')),
}

/** Those that the channels page offers, in its order. */
export const PRIMARY_CHANNEL_TYPES: readonly string[] = [
  'telegram',
  'discord',
  'whatsapp',
  'dingtalk',
  'feishu',
  'wecom',
  'qqbot',
]

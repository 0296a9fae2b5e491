import { CHANNEL_TYPES, lookUpChannel, type ChannelType } from '#contract/messaging-channels'
import type { English } from '../base/i18n/translated'

/** A field of a channel's form. Its texts stand in the dictionary, below the channel's type and the field's key. */
export interface ChannelField<Key extends string = string> {
  /** The name of the field in the channel's configuration. */
  key: Key
  type: 'text' | 'password'
  required: boolean
  /** The runtime also takes the value from this environment variable. */
  envVar?: string
}

interface ChannelMeta<Key extends string> {
  /** Stands for the channel where it has no logo in `channels/logos`, and in texts. */
  icon: string
  configFields: readonly ChannelField<Key>[]
  /** The service process can ask the platform whether it knows the bot. */
  isChecked?: true
  /** A scheduled task's result can be sent through the channel at any time. */
  deliversResults: boolean
}

type FormTexts = English['channels']['meta']
type FieldWithTexts<Type extends ChannelType> = FormTexts[Type] extends { fields: infer Fields }
  ? keyof Fields & string
  : never

const text = <Key extends string>(key: Key, envVar?: string): ChannelField<Key> => ({
  key,
  type: 'text',
  required: true,
  ...(envVar && { envVar }),
})
const secret = <Key extends string>(key: Key, envVar?: string): ChannelField<Key> => ({
  ...text(key, envVar),
  type: 'password',
})
const optional = <Key extends string>(key: Key): ChannelField<Key> => ({ ...text(key), required: false })

/** What the pages have to know about each type of messaging channel. */
export const CHANNEL_META: { readonly [Type in ChannelType]: ChannelMeta<FieldWithTexts<Type>> } = {
  telegram: {
    icon: '✈️',
    configFields: [secret('botToken', 'TELEGRAM_BOT_TOKEN'), text('allowedUsers')],
    isChecked: true,
    deliversResults: true,
  },
  discord: {
    icon: '🎮',
    configFields: [secret('token', 'DISCORD_BOT_TOKEN'), text('guildId'), optional('channelId')],
    isChecked: true,
    deliversResults: false,
  },
  // WhatsApp has a dialog of its own, in which a phone is paired.
  whatsapp: { icon: '📱', configFields: [], deliversResults: false },
  dingtalk: {
    icon: '💬',
    configFields: [
      text('clientId'),
      secret('clientSecret'),
      optional('robotCode'),
      optional('corpId'),
      optional('agentId'),
    ],
    deliversResults: false,
  },
  feishu: {
    icon: '🐦',
    configFields: [text('appId', 'FEISHU_APP_ID'), secret('appSecret', 'FEISHU_APP_SECRET')],
    deliversResults: true,
  },
  wecom: {
    icon: '💼',
    configFields: [text('botId'), secret('secret')],
    deliversResults: true,
  },
  qqbot: {
    icon: '🐧',
    configFields: [text('appId'), secret('clientSecret')],
    deliversResults: true,
  },
  signal: { icon: '🔒', configFields: [text('phoneNumber')], deliversResults: false },
  imessage: {
    icon: '💬',
    configFields: [text('serverUrl'), secret('password')],
    deliversResults: false,
  },
  matrix: {
    icon: '🔗',
    configFields: [text('homeserver'), secret('accessToken')],
    deliversResults: false,
  },
  line: {
    icon: '🟢',
    configFields: [
      secret('channelAccessToken', 'LINE_CHANNEL_ACCESS_TOKEN'),
      secret('channelSecret', 'LINE_CHANNEL_SECRET'),
    ],
    deliversResults: false,
  },
  msteams: {
    icon: '👔',
    configFields: [text('appId', 'MSTEAMS_APP_ID'), secret('appPassword', 'MSTEAMS_APP_PASSWORD')],
    deliversResults: false,
  },
  googlechat: {
    icon: '💭',
    configFields: [text('serviceAccountKey')],
    deliversResults: false,
  },
  mattermost: {
    icon: '💠',
    configFields: [text('serverUrl'), secret('botToken')],
    deliversResults: false,
  },
}

/** The types that the channels page offers, in its order. */
export const PRIMARY_CHANNEL_TYPES: readonly ChannelType[] = [
  'telegram',
  'discord',
  'whatsapp',
  'dingtalk',
  'feishu',
  'wecom',
  'qqbot',
]

export const channelDisplayName = (channelType: string): string =>
  lookUpChannel(CHANNEL_TYPES, channelType)?.name ?? channelType

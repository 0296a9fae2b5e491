import { DINGTALK_PLUGIN } from '#contract/build-settings'
import type { CHANNEL_TYPES, ChannelType } from '#contract/messaging-channels'
import { FEISHU_PLUGIN_ID_CANDIDATES } from '../runtime-files/plugins'
import {
  validateDiscordCredentials,
  validateTelegramCredentials,
  type CredentialCheck,
} from './bot-credentials'

interface ChannelFacts {
  /** The field that tells one bot from another. Two accounts of a channel never hold the same value there. */
  credential: { field: string; isSecret: boolean } | undefined
  /** How the gateway takes up a changed account. Some channels notice a change only when the gateway starts. */
  refresh: 'reload' | 'restart'
  /** Asks the platform whether it knows the bot. */
  checkCredentials?: CredentialCheck
  /**
   * A new bot answers everybody. Otherwise the runtime wants each sender let in, and the application has no page
   * for that.
   */
  isOpenToAll?: true
  /** What the runtime's configuration calls the channel's plugin: the present name first, then former ones. */
  pluginIds?: readonly [string, ...string[]]
  plugin?: ChannelPlugin
}

/** A plugin that comes with the application. */
export interface ChannelPlugin {
  label: string
  /** The runtime has one of its own, too. Ours takes its place only in a runtime that has that one built in. */
  isReplacement?: true
  /** The plugin's name in the runtime's folder, and among the plugins that come with the application. */
  folder: string
  packageName: string
}

type ChannelWithPlugin = {
  [Type in ChannelType]: (typeof CHANNEL_TYPES)[Type]['needsPlugin'] extends true ? Type : never
}[ChannelType]

/** What the service process has to know about each type of messaging channel. */
export const CHANNEL_FACTS: Readonly<
  Record<ChannelType, ChannelFacts> &
    Record<ChannelWithPlugin, Required<Pick<ChannelFacts, 'plugin' | 'pluginIds'>>>
> = {
  telegram: {
    credential: { field: 'botToken', isSecret: true },
    refresh: 'reload',
    checkCredentials: validateTelegramCredentials,
  },
  discord: {
    credential: { field: 'token', isSecret: true },
    refresh: 'reload',
    checkCredentials: validateDiscordCredentials,
  },
  // WhatsApp's accounts are paired phones, and have no credential.
  whatsapp: { credential: undefined, refresh: 'restart' },
  dingtalk: {
    credential: { field: 'clientId', isSecret: false },
    refresh: 'restart',
    pluginIds: ['dingtalk'],
    plugin: { label: 'DingTalk', folder: 'dingtalk', packageName: DINGTALK_PLUGIN },
  },
  wecom: {
    credential: { field: 'botId', isSecret: false },
    refresh: 'restart',
    isOpenToAll: true,
    pluginIds: ['wecom'],
    plugin: { label: 'WeCom', folder: 'wecom', packageName: '@wecom/wecom-openclaw-plugin' },
  },
  feishu: {
    credential: { field: 'appId', isSecret: false },
    refresh: 'restart',
    isOpenToAll: true,
    pluginIds: [...FEISHU_PLUGIN_ID_CANDIDATES, 'feishu'],
    plugin: {
      label: 'Feishu',
      isReplacement: true,
      folder: 'feishu-openclaw-plugin',
      packageName: '@larksuite/openclaw-lark',
    },
  },
  qqbot: {
    credential: { field: 'appId', isSecret: false },
    refresh: 'restart',
    pluginIds: ['openclaw-qqbot', 'qqbot'],
  },
  signal: { credential: { field: 'phoneNumber', isSecret: false }, refresh: 'reload' },
  imessage: { credential: { field: 'serverUrl', isSecret: false }, refresh: 'reload' },
  matrix: { credential: { field: 'accessToken', isSecret: true }, refresh: 'reload' },
  line: { credential: { field: 'channelAccessToken', isSecret: true }, refresh: 'reload' },
  msteams: { credential: { field: 'appId', isSecret: false }, refresh: 'reload' },
  googlechat: { credential: { field: 'serviceAccountKey', isSecret: true }, refresh: 'reload' },
  mattermost: { credential: { field: 'botToken', isSecret: true }, refresh: 'reload' },
}

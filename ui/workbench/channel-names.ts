/** The messaging channels by the runtime's name for them. */
export const CHANNEL_NAMES: Readonly<Record<string, string>> = {
  whatsapp: 'WhatsApp',
  dingtalk: 'DingTalk',
  telegram: 'Telegram',
  discord: 'Discord',
  signal: 'Signal',
  feishu: 'Feishu / Lark',
  wecom: 'WeCom',
  imessage: 'iMessage',
  matrix: 'Matrix',
  line: 'LINE',
  msteams: 'Microsoft Teams',
  googlechat: 'Google Chat',
  mattermost: 'Mattermost',
  qqbot: 'QQ Bot',
}

/**
 * Has the same keys as CHANNEL_NAMES, so a new channel needs an entry in both. Looking up another
 * key gives undefined, although the type says string.
 */
export const CHANNEL_ICONS: Readonly<Record<string, string>> = {
  whatsapp: '📱',
  dingtalk: '💬',
  telegram: '✈️',
  discord: '🎮',
  signal: '🔒',
  feishu: '🐦',
  wecom: '💼',
  imessage: '💬',
  matrix: '🔗',
  line: '🟢',
  msteams: '👔',
  googlechat: '💭',
  mattermost: '💠',
  qqbot: '🐧',
}

/**
 * A type without an entry is shown as it stands: "line" gives "LINE", "irc" stays "irc".
 */
export const channelDisplayName = (channelType: string): string => CHANNEL_NAMES[channelType] ?? channelType

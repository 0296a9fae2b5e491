/** The application and the agent runtime use the same names for channel types, except for WeChat. */
const UI_WECHAT_CHANNEL_TYPE = 'wechat'
const OPENCLAW_WECHAT_CHANNEL_TYPE = 'openclaw-weixin'

export function toOpenClawChannelType(channelType: string): string {
  return channelType === UI_WECHAT_CHANNEL_TYPE ? OPENCLAW_WECHAT_CHANNEL_TYPE : channelType
}

export function toUiChannelType(channelType: string): string {
  return channelType === OPENCLAW_WECHAT_CHANNEL_TYPE ? UI_WECHAT_CHANNEL_TYPE : channelType
}

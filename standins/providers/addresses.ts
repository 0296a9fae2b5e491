import { PROVIDERS_PORT } from './server'

const addressOf = (name: string) => `http://127.0.0.1:${PROVIDERS_PORT}/${name}`

/** Build settings with which the application asks the stand-in. */
export const PROVIDER_ADDRESSES: Readonly<Record<string, string>> = {
  KELVANE_ANTHROPIC_URL: addressOf('anthropic'),
  KELVANE_OPENAI_URL: addressOf('openai'),
  KELVANE_GOOGLE_URL: addressOf('google'),
  KELVANE_OPENROUTER_URL: addressOf('openrouter'),
  KELVANE_ARK_URL: addressOf('ark'),
  KELVANE_MOONSHOT_URL: addressOf('moonshot'),
  KELVANE_SILICONFLOW_URL: addressOf('siliconflow'),
  KELVANE_MINIMAX_URL: addressOf('minimax'),
  KELVANE_MINIMAX_CN_URL: addressOf('minimax'),
  KELVANE_MODELSTUDIO_URL: addressOf('modelstudio'),
  KELVANE_TELEGRAM_URL: addressOf('telegram'),
  KELVANE_DISCORD_URL: addressOf('discord'),
}

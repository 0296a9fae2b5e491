import type { serviceAddresses, settings } from '#contract/build-settings-table'
import { OPENAI_CLIENT_ID } from './client-id'
import { PROVIDERS_PORT } from './server'

const addressOf = (name: string) => `http://127.0.0.1:${PROVIDERS_PORT}/${name}`

/** Build settings that make the application ask the stand-in and no real service. */
export const PROVIDER_ADDRESSES: Readonly<
  Record<keyof typeof serviceAddresses, string> & Partial<Record<keyof typeof settings, string>>
> = {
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
  KELVANE_KIMI_URL: addressOf('kimi'),
  KELVANE_TELEGRAM_URL: addressOf('telegram'),
  KELVANE_DISCORD_URL: addressOf('discord'),
  // Where users sign in, and the id that the application has there.
  KELVANE_OPENAI_SIGN_IN_URL: addressOf('openai'),
  KELVANE_OPENAI_CLIENT_ID: OPENAI_CLIENT_ID,
  KELVANE_GOOGLE_SIGN_IN: Array(4).fill(addressOf('google')).join(' '),
  KELVANE_QWEN: Array(2).fill(addressOf('qwen')).join(' '),
  // A package of the agent runtime's stand-in.
  KELVANE_WHATSAPP_CLIENT: 'whatsapp-client',
}

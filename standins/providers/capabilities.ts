import type { Capability } from './capability'
import { discord, freshDiscord, type Discord } from './discord'
import { freshModelKeys, modelKeys, type ModelKeyState } from './model-keys'
import { freshTelegramBots, telegram, type TelegramBots } from './telegram'

/** Everything the providers remember. It lives in memory and ends with the program. */
export interface ProvidersState {
  modelKeys: ModelKeyState
  telegramBots: TelegramBots
  discord: Discord
}

export const freshState = (): ProvidersState => ({
  modelKeys: freshModelKeys(),
  telegramBots: freshTelegramBots(),
  discord: freshDiscord(),
})

export const capabilities: readonly Capability[] = [modelKeys, telegram, discord]

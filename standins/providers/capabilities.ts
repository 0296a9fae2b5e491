import type { Capability } from './capability'
import { discord, freshDiscord, type Discord } from './discord'
import { freshModelKeys, modelKeys, type ModelKeyState } from './model-keys'
import { browserSignIns } from './browser-sign-ins'
import { codeSignIns } from './code-sign-ins'
import { packages } from './packages'
import { freshSignIns, type SignIns } from './sign-in-page'
import { freshTelegramBots, telegram, type TelegramBots } from './telegram'

/** Everything the providers remember. It lives in memory and ends with the program. */
export interface ProvidersState {
  modelKeys: ModelKeyState
  telegramBots: TelegramBots
  discord: Discord
  signIns: SignIns
}

export const freshState = (): ProvidersState => ({
  modelKeys: freshModelKeys(),
  telegramBots: freshTelegramBots(),
  discord: freshDiscord(),
  signIns: freshSignIns(),
})

export const capabilities: readonly Capability[] = [
  modelKeys,
  telegram,
  discord,
  browserSignIns,
  codeSignIns,
  packages,
]

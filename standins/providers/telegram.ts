import { Refusal, type Capability } from './capability'

export const TELEGRAM_TOKEN = '110201543:kelvane-trial'

/** The bots by their tokens. */
export type TelegramBots = Map<string, { id: number; username: string }>

export const freshTelegramBots = (): TelegramBots =>
  new Map([[TELEGRAM_TOKEN, { id: 110201543, username: 'kelvane_trial_bot' }]])

/** Telegram's interface for bots. */
export const telegram: Capability = {
  routes: {
    'GET /telegram/:bot/getMe'({ state, path }) {
      const token = path.bot?.replace(/^bot/, '') ?? ''
      if (!/^\d+:/.test(token))
        throw new Refusal(404, { ok: false, error_code: 404, description: 'Not Found' })
      const bot = state.telegramBots.get(token)
      if (!bot) throw new Refusal(401, { ok: false, error_code: 401, description: 'Unauthorized' })
      return { ok: true, result: { ...bot, is_bot: true } }
    },
  },
}

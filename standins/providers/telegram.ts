import { setTimeout as delay } from 'node:timers/promises'
import { Refusal, type Call, type Capability } from './capability'

export const TELEGRAM_TOKEN = '110201543:kelvane-trial'

/** How long Telegram waits for a message before it says that there is none. */
const PATIENCE_MS = 1000

/** A chat with the only person who writes to bots. */
const CHAT = { id: 7, type: 'private', first_name: '小明' }

interface Message {
  message_id: number
  text: string
}

export class TelegramBot {
  private heard: Message[] = []
  private lastHeard = 0
  private readonly said: Message[] = []

  constructor(
    readonly id: number,
    readonly username: string,
  ) {}

  /** Somebody writes to the bot. */
  hear(text: string): void {
    this.heard.push(messageOf(++this.lastHeard, text))
  }

  /** All that the bot has written. */
  words = (): string => this.said.map(({ text }) => text).join('\n')

  /** What the agent runtime asks for or sends. Its other requests change nothing here. */
  async answer(method: string | undefined, fields: Call['body']): Promise<unknown> {
    const text = String(fields['text'])
    if (method === 'getMe') return { id: this.id, username: this.username, first_name: 'Bot', is_bot: true }
    if (method === 'getWebhookInfo') return { url: '' }
    if (method === 'getUpdates') {
      // Whoever asks for the next message has all before it.
      this.heard = this.heard.filter(({ message_id }) => message_id >= Number(fields['offset'] ?? 0))
      if (this.heard.length === 0) await delay(PATIENCE_MS)
      return this.heard.map(message => ({ update_id: message.message_id, message }))
    }
    if (method === 'sendMessage') {
      this.said.push(messageOf(this.said.length + 1, text))
      return this.said.at(-1)
    }
    // A long answer grows in a message that was sent before.
    const grown = this.said.find(({ message_id }) => message_id === fields['message_id'])
    return grown && method === 'editMessageText' ? Object.assign(grown, { text }) : true
  }
}

const messageOf = (id: number, text: string) => ({
  message_id: id,
  date: Math.floor(Date.now() / 1000),
  from: { ...CHAT, is_bot: false },
  chat: CHAT,
  text,
})

/** The bots by their tokens. */
export type TelegramBots = Map<string, TelegramBot>

export const freshTelegramBots = (): TelegramBots =>
  new Map([[TELEGRAM_TOKEN, new TelegramBot(110201543, 'kelvane_trial_bot')]])

async function answer({ state, path, body }: Call) {
  const token = path.bot?.replace(/^bot/, '') ?? ''
  if (!/^\d+:/.test(token)) throw new Refusal(404, { ok: false, error_code: 404, description: 'Not Found' })
  const bot = state.telegramBots.get(token)
  if (!bot) throw new Refusal(401, { ok: false, error_code: 401, description: 'Unauthorized' })
  return { ok: true, result: await bot.answer(path.method, body) }
}

/** Telegram's interface for bots. */
export const telegram: Capability = {
  routes: { 'GET /telegram/:bot/:method': answer, 'POST /telegram/:bot/:method': answer },
}

import { setTimeout as delay } from 'node:timers/promises'
import { text, type Capability, type Gateway, type JsonObject } from './capability'

const WORD_MS = 30

/** There is no model behind the agent: it repeats what it has understood. */
const replyTo = (message: string) => `You said: ${message}`

export const chat: Capability = {
  methods: {
    'chat.send'({ sessionKey, message, idempotencyKey }: JsonObject, gateway) {
      if (!text(sessionKey)) throw new Error('invalid chat.send params: sessionKey is missing')
      if (!text(message).trim()) throw new Error('message or attachment required')
      const runId = text(idempotencyKey) || crypto.randomUUID()
      void reply(gateway, { runId, sessionKey }, replyTo(text(message)))
      return { runId, status: 'started' }
    },
  },
}

/** The message grows word by word, as a model writes it. */
async function reply(gateway: Gateway, run: JsonObject, whole: string): Promise<void> {
  let seq = 0
  const tell = (state: string, content?: string) => {
    const message = content !== undefined && {
      message: { role: 'assistant', content: [{ type: 'text', text: content }], timestamp: Date.now() },
    }
    gateway.emit('chat', { ...run, seq: seq++, state, ...message })
  }
  tell('started')
  for (const { index, 0: word } of whole.matchAll(/\S+\s*/g)) {
    await delay(WORD_MS)
    tell('delta', whole.slice(0, index + word.length))
  }
  tell('final', whole)
}

/*
 * Polls a server for each configured bot and answers each message through the agent bound to the
 * bot's account. An update passes from `getUpdates` to `answerOf`, which runs a turn in the
 * agent's main session, and the reply goes back with `sendMessage`. Bots and messages are handled
 * one after another, so a slow answer holds up those that follow.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { defaultAgentIn } from './agents'
import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { chat, lastAnswer } from './chat'
import { habits } from './habits'
import { readMessages } from './sessions'

const PAUSE_MS = 300

interface Update {
  update_id: number
  message: { chat: { id: number }; text: string }
}

/** Bots answer where the settings name a server in Telegram's place. Telegram itself is never asked. */
export const telegram: Capability = {
  begin(gateway) {
    // The loop has no end, so it isn't awaited: `begin` would not return otherwise.
    if (process.env['OPENCLAW_SKIP_CHANNELS'] !== '1') void answerForEver(gateway)
  },
}

async function answerForEver(gateway: Gateway): Promise<void> {
  /** The next update of each bot. Asking for it tells the server that those before it have arrived. */
  const next = new Map<string, number>()
  for (;;) {
    // The settings are looked up anew in each round, so a changed bot counts from the next round
    // on.
    for (const [accountId, address] of botsIn(gateway.config)) {
      const call = async (method: string, fields: object): Promise<unknown> => {
        const request = {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify(fields),
        }
        const reply = (await (await fetch(`${address}/${method}`, request)).json()) as JsonObject
        return reply.result
      }
      try {
        // Before a bot's first update `offset` is undefined, and the JSON leaves it out.
        const updates = (await call('getUpdates', { offset: next.get(address) })) as Update[]
        for (const { update_id, message } of updates) {
          // This comes before the answer: if answering update 7 fails, the next request asks from
          // 8 on. The failed one isn't tried again, while later ones of the same batch can still
          // be fetched.
          next.set(address, update_id + 1)
          const answer = await answerOf(agentFor(accountId, gateway.config), message.text, gateway)
          await call('sendMessage', { chat_id: message.chat.id, text: answer })
        }
      } catch (error) {
        console.error('[telegram]', error)
      }
    }
    await delay(PAUSE_MS)
  }
}

/** The addresses of the bots' interfaces, by the ids of their accounts. */
function botsIn({ channels }: JsonObject): [accountId: string, address: string][] {
  const section = isObject(channels) && isObject(channels.telegram) ? channels.telegram : {}
  const accounts = isObject(section.accounts) ? section.accounts : { default: section }
  return Object.entries(accounts).flatMap(([accountId, account]) => {
    // An account's own fields win over those of the section, which serve as defaults for all
    // accounts. Without `accounts`, the section itself is the sole account, `default`.
    const { apiRoot, botToken } = { ...section, ...(isObject(account) && account) }
    return text(apiRoot) ? [[accountId, `${text(apiRoot)}/bot${text(botToken)}`]] : []
  })
}

function agentFor(accountId: string, config: JsonObject): string {
  const bindings = Array.isArray(config.bindings) ? config.bindings.filter(isObject) : []
  const bound = bindings.find(
    ({ match }) => isObject(match) && match.channel === 'telegram' && match.accountId === accountId,
  )
  return text(bound?.agentId) || defaultAgentIn(config)
}

async function answerOf(agentId: string, message: string, gateway: Gateway): Promise<string> {
  // All chats with the agent's bots share this one session.
  const sessionKey = `agent:${agentId}:main`
  // Clients hear what was said, and when a turn begins and ends, but not how the answer grows.
  const emit: Gateway['emit'] = (event, payload) => {
    const { runId, stream, data } = payload as { runId?: string; stream?: string; data?: object }
    if (event === 'session.message' || (habits.areEarlier && event === 'agent')) gateway.emit(event, payload)
    else if (stream === 'lifecycle') gateway.emit('sessions.changed', { sessionKey, runId, ...data })
  }
  await chat.methods?.['chat.send']?.({ sessionKey, message }, { ...gateway, emit })
  // The answer is taken from the last message of the transcript, so this wait has to come before
  // the reading.
  await lastAnswer(sessionKey)
  const content = readMessages(sessionKey).at(-1)?.content
  return (Array.isArray(content) ? content.filter(isObject) : []).map(block => text(block.text)).join('\n')
}

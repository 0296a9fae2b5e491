import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { isObject, text, type JsonObject } from './capability'
import { appendRecord, inDatabase, inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'

interface Entry {
  sessionId: string
  updatedAt: number
  label?: string
}

/** Each agent has an index of its sessions by their keys, "agent:<agent>:<rest>", and a transcript of each. */
const fileOf = (agentId: string, name: string) =>
  inDatabase(`agents/${agentId}/sessions/${name}`, `agents/${agentId}/agent/database/${name}`)
const readIndex = (agentId: string) => readRecord<Record<string, Entry>>(fileOf(agentId, 'sessions.json'), {})

/** False at the runtime's first start. */
export const hasSessions = (): boolean => existsSync(inRuntimeFolder(fileOf('main', 'sessions.json')))

/** The sessions of all agents, the latest first. */
export function listSessions(): (Entry & { key: string })[] {
  const folder = inRuntimeFolder('agents')
  const agents = existsSync(folder) ? readdirSync(folder) : []
  return agents
    .flatMap(agentId => Object.entries(readIndex(agentId)).map(([key, entry]) => ({ ...entry, key })))
    .toSorted((a, b) => b.updatedAt - a.updatedAt)
}

interface StoredMessage extends JsonObject {
  __openclaw: { id: unknown }
}

export function readMessages(sessionKey: string): StoredMessage[] {
  const agentId = agentOf(sessionKey)
  const entry = readIndex(agentId)[sessionKey]
  const transcript = inRuntimeFolder(fileOf(agentId, `${entry?.sessionId}.jsonl`))
  if (!entry || !existsSync(transcript)) return []
  const lines = readFileSync(transcript, 'utf8').split('\n').filter(Boolean)
  return lines
    .map(line => JSON.parse(line) as JsonObject)
    .flatMap(({ id, message }) => (isObject(message) ? [{ ...message, __openclaw: { id } }] : []))
}

/** Takes a session's messages away, from the one at this place on. */
export function cutMessages(sessionKey: string, from: number): void {
  const agentId = agentOf(sessionKey)
  const { sessionId } = noteSession(sessionKey)
  const transcript = inRuntimeFolder(fileOf(agentId, `${sessionId}.jsonl`))
  if (!existsSync(transcript)) return
  const lines = readFileSync(transcript, 'utf8').split('\n').slice(0, from)
  writeFileSync(transcript, lines.map(line => `${line}\n`).join(''))
}

/** Returns whether there was such a session. */
export function dropSession(sessionKey: string): boolean {
  const agentId = agentOf(sessionKey)
  const { [sessionKey]: dropped, ...index } = readIndex(agentId)
  if (dropped) writeRecord(fileOf(agentId, 'sessions.json'), index)
  return dropped !== undefined
}

/** Adds a message to the session's transcript. The first message creates the session. */
export function addMessage(sessionKey: string, message: JsonObject, at = Date.now()): void {
  const { sessionId } = noteSession(sessionKey, at)
  const timestamp = new Date(at).toISOString()
  const line = { type: 'message', id: crypto.randomUUID(), timestamp, message: { ...message, timestamp: at } }
  appendRecord(fileOf(agentOf(sessionKey), `${sessionId}.jsonl`), line)
}

/** Adds what the agent has written, and what it has cost. */
export function addAnswer(sessionKey: string, content: JsonObject[], stopReason: string, at?: number): void {
  const output = content.reduce((count, block) => count + wordsOf(block).length, 0)
  const usage = { input: 12 * output, output, totalTokens: 13 * output, cost: { total: output / 10_000 } }
  const model = { provider: 'kelvane', model: 'no-model' }
  addMessage(sessionKey, { role: 'assistant', content, stopReason, ...model, usage }, at)
}

export const wordsOf = (block: JsonObject): string[] =>
  (text(block.text) || text(block.thinking)).match(/\S+\s*/g) ?? []

/** Notes that something has happened in the session. A new session gets its entry in the index. */
export function noteSession(sessionKey: string, at = Date.now(), label?: string): Entry {
  const agentId = agentOf(sessionKey)
  const index = readIndex(agentId)
  const { sessionId = crypto.randomUUID(), ...known } = index[sessionKey] ?? {}
  const entry = { ...known, sessionId, updatedAt: at, ...(label && { label }) }
  writeRecord(fileOf(agentId, 'sessions.json'), { ...index, [sessionKey]: entry })
  return entry
}

export function agentOf(sessionKey: string): string {
  const [kind, agentId = '', rest] = sessionKey.split(':')
  if (kind !== 'agent' || !/^[\w-]+$/.test(agentId) || !rest)
    throw new Error(`unknown session: ${sessionKey}`)
  return agentId
}

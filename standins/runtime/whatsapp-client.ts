/**
 * The package with which the agent runtime speaks to WhatsApp. It runs in the process that loads it. A phone that
 * scans its code is paired at once; then the connection has to be made anew, as WhatsApp wants it.
 */
import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isScanned, noteClients } from './phone'

interface Credentials {
  /** The phone's number, once it is paired. */
  me?: string
  key: string
}

export const DisconnectReason = { loggedOut: 401, restartRequired: 515 }

const LOOK_MS = 100
const CODE_LIFETIME_MS = 20_000

export const fetchLatestWaWebVersion = async () => ({ version: [2, 3000, 1], isLatest: true })

export async function useMultiFileAuthState(folder: string) {
  const file = join(folder, 'creds.json')
  const creds = (
    existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : { key: randomBytes(16).toString('hex') }
  ) as Credentials
  return { state: { creds }, saveCreds: () => writeFile(file, JSON.stringify(creds)) }
}

let clients = 0

export function makeWASocket({ auth: { creds } }: { auth: { creds: Credentials } }) {
  const ev = new EventEmitter()
  noteClients(++clients)
  let code = ''
  let shownAt = 0

  const close = (statusCode: number) => {
    end()
    const error = Object.assign(new Error('Connection closed'), { output: { statusCode } })
    ev.emit('connection.update', { connection: 'close', lastDisconnect: { error } })
  }
  const look = () => {
    if (creds.me) {
      clearInterval(timer)
      ev.emit('connection.update', { connection: 'open' })
      ev.emit('creds.update', creds)
    } else if (code && isScanned(code)) {
      creds.me = '4712345678'
      ev.emit('creds.update', creds)
      close(DisconnectReason.restartRequired)
    } else if (Date.now() - shownAt > CODE_LIFETIME_MS) {
      shownAt = Date.now()
      code = `2@${randomBytes(150).toString('base64')}`
      ev.emit('connection.update', { qr: code })
    }
  }
  const timer = setInterval(look, LOOK_MS)

  let isOpen = true
  function end() {
    if (isOpen) noteClients(--clients)
    isOpen = false
    clearInterval(timer)
  }
  return { ev, end }
}

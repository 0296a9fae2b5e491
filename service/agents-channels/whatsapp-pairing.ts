import { setTimeout as sleep } from 'node:timers/promises'
import { reasonText } from '#contract/reasons'
import { logger } from '../core/logger'
import type { WhatsAppClient, WhatsAppSocket } from './whatsapp-runtime'

const MAX_RETRIES = 5
/** Now and then WhatsApp reports a logout although the phone is about to be paired. */
const MAX_RETRIES_AFTER_LOGOUT = 2

const CONNECT_TIMEOUT_MS = 60_000

export const WAITS = {
  forVersionMs: 15_000,
  beforeReconnectMs: 1000,
  afterFailedConnectMs: 2000,
  /** How long the phone's credentials may take once the connection is open. */
  forCredentialsMs: 15_000,
  /** How long to wait for further credentials after the first. */
  afterCredentialsMs: 3000,
  /** WhatsApp lets the agent runtime connect only some time after our connection is closed. */
  afterClosingMs: 5000,
}

interface Surroundings {
  client: WhatsAppClient
  /** Aborts when the pairing is cancelled. */
  signal: AbortSignal
  /** Shows a text for the phone to scan. */
  onQr: (text: string) => void
  /** Called once, when the phone has scanned the code: it then lists us among its devices. */
  onScanned: () => void
  waits: typeof WAITS
}

/** How an attempt to connect has ended. */
interface End {
  how: 'paired' | 'closed' | 'logged out' | 'failed' | 'not saved'
  /** The connection had been open. */
  wasOpen: boolean
  error?: unknown
}

/** Fills the folder with the credentials of a phone that scans the code. No connection stays open. */
export async function pairPhone(folder: string, surroundings: Surroundings): Promise<void> {
  const { signal, waits } = surroundings
  let isScanned = false
  const onScanned = () => {
    if (!isScanned) surroundings.onScanned()
    isScanned = true
  }
  for (let retries = 0; ; retries++) {
    const attempt = connect(folder, { ...surroundings, onScanned })
    const { how, wasOpen, error } = await attempt.catch((cause: unknown): End => ({
      how: 'failed',
      wasOpen: false,
      error: cause,
    }))
    signal.throwIfAborted()
    // The phone is paired already, and another code would only pair it again.
    if (how === 'not saved') throw error
    if (how === 'paired') return await sleep(waits.afterClosingMs, undefined, { signal })
    if (wasOpen) retries = 0
    if (how === 'logged out' && retries >= MAX_RETRIES_AFTER_LOGOUT) throw new Error(reasonText('Logged out'))
    // With the phone's credentials the agent runtime connects as soon as WhatsApp can be reached again.
    if (retries >= MAX_RETRIES && isScanned) return
    if (retries >= MAX_RETRIES)
      throw error ?? new Error(reasonText('Connection failed after multiple retries'))
    const waitMs = how === 'failed' ? waits.afterFailedConnectMs : waits.beforeReconnectMs
    await sleep(waitMs, undefined, { signal })
  }
}

async function connect(
  folder: string,
  { client, signal, onQr, onScanned, waits }: Surroundings,
): Promise<End> {
  const { state, saveCreds } = await client.useMultiFileAuthState(folder)
  const { version } = await Promise.race([
    client.fetchLatestWaWebVersion(),
    giveUp(waits.forVersionMs, signal),
  ])
  signal.throwIfAborted()
  const socket = client.makeWASocket({
    version,
    auth: state,
    printQRInTerminal: false,
    logger: SILENT_LOGGER,
    connectTimeoutMs: CONNECT_TIMEOUT_MS,
  })
  let saved = Promise.resolve()
  let isOver = false
  let wasOpen = false
  let timer: NodeJS.Timeout | undefined
  try {
    return await new Promise<End>((resolve, reject) => {
      const isPairedIn = (ms: number) => {
        clearTimeout(timer)
        timer = setTimeout(() => resolve({ how: 'paired', wasOpen }), ms)
      }
      signal.addEventListener('abort', () => reject(signal.reason), { once: true })
      let hasCredentials = false
      socket.ev.on('creds.update', () => {
        if (!isOver && state.creds.me) onScanned()
        // Credentials that arrive after the end are saved, too.
        saved = saved.then(saveCreds).catch((error: unknown) => {
          logger.warn('[WhatsAppLogin] Credentials could not be saved:', error)
          resolve({ how: 'not saved', wasOpen, error })
        })
        if (!wasOpen || hasCredentials) return
        hasCredentials = true
        isPairedIn(waits.afterCredentialsMs)
      })
      socket.ev.on('connection.update', ({ connection, qr, lastDisconnect }) => {
        if (isOver) return
        try {
          if (qr) onQr(qr)
        } catch (error) {
          // Nobody would catch an error that is thrown inside the client's event.
          reject(error)
        }
        if (connection === 'open' || state.creds.me) onScanned()
        if (connection === 'open') {
          wasOpen = true
          isPairedIn(waits.forCredentialsMs)
        }
        if (connection === 'close') {
          const isLogout = lastDisconnect?.error?.output?.statusCode === client.DisconnectReason.loggedOut
          resolve({ how: isLogout ? 'logged out' : 'closed', wasOpen })
        }
      })
    })
  } finally {
    isOver = true
    clearTimeout(timer)
    void end(socket)
    await saved
  }
}

/** Ending a connection that is closed already may throw. */
async function end(socket: WhatsAppSocket): Promise<void> {
  try {
    await socket.end(undefined)
  } catch (error) {
    logger.warn('[WhatsAppLogin] A connection has ended badly:', error)
  }
}

async function giveUp(ms: number, signal: AbortSignal): Promise<never> {
  await sleep(ms, undefined, { signal, ref: false })
  throw new Error(reasonText("WhatsApp doesn't answer"))
}

const ignore = () => undefined
/** Silent, since the client would log phone numbers and keys. */
const SILENT_LOGGER = {
  level: 'silent',
  child: () => SILENT_LOGGER,
  trace: ignore,
  debug: ignore,
  info: ignore,
  warn: ignore,
  error: ignore,
  fatal: ignore,
} as const

import { EventEmitter } from 'node:events'
import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import { isFolderName } from '../core/folders'
import { logger } from '../core/logger'
import { quitSignal } from '../core/quitting'
import { getWhatsAppCredentialsDir } from '../runtime-files/configured-channels'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { replaceFolder } from '../runtime-files/replace-folder'
import { pairPhone, WAITS } from './whatsapp-pairing'
import { renderQrPngBase64 } from './whatsapp-qr-image'
import { loadWhatsAppRuntime } from './whatsapp-runtime'

interface QrCode {
  /** The picture, a PNG in Base64. */
  qr: string
  /** The text in the code. */
  raw: string
}

export interface WhatsAppLoginEvents {
  qr: [QrCode]
  /** From now on the pairing can't be cancelled: the phone lists us among its devices. */
  scanned: [{ accountId: string }]
  success: [{ accountId: string }]
  error: [string]
}

interface Pairing {
  accountId: string
  /** The code that was shown last. */
  code?: QrCode
  /** The account has no folder before this pairing makes one. */
  isNew: boolean
  controller: AbortController
}

/**
 * Pairs phones with WhatsApp: a phone scans a code, and its credentials are stored for the agent runtime. One code is
 * shown at a time.
 */
export class WhatsAppLoginManager extends EventEmitter<WhatsAppLoginEvents> {
  /** The pairing that waits for its code to be scanned. */
  private pairing: Pairing | undefined
  private readonly scanned = new Set<Pairing>()

  constructor(
    /** Has the agent runtime connect an account whose credentials are stored. */
    private readonly connectAccount: (accountId: string, isNew: boolean) => Promise<void>,
    private readonly loadRuntime = loadWhatsAppRuntime,
    private readonly waits = WAITS,
  ) {
    super()
  }

  /** Codes and the outcome come as events. A second call for the same account only repeats the last event. */
  async start(accountId = 'default'): Promise<void> {
    if (!isFolderName(accountId)) throw new Error(`"${accountId}" can't be the id of a WhatsApp account`)
    if ([...this.scanned].some(pairing => pairing.accountId === accountId)) {
      this.emit('scanned', { accountId })
      return
    }
    if (this.pairing?.accountId === accountId) {
      if (this.pairing.code) this.emit('qr', this.pairing.code)
      return
    }
    this.stop()
    this.pairing = { accountId, isNew: false, controller: new AbortController() }
    void this.pair(this.pairing)
  }

  /** Cancels the pairing whose code isn't scanned yet, without an event. */
  stop(): void {
    this.pairing?.controller.abort(new Error('The pairing was cancelled'))
    this.pairing = undefined
  }

  private async pair(pairing: Pairing): Promise<void> {
    const { accountId, controller } = pairing
    const signal = AbortSignal.any([controller.signal, quitSignal])
    logger.info(`[WhatsAppLogin] Connecting for ${accountId}`)
    try {
      await this.fillFolder(pairing, signal)
      await this.connectAccount(accountId, pairing.isNew)
      this.scanned.delete(pairing)
      logger.info(`[WhatsAppLogin] Paired ${accountId}`)
      this.emit('success', { accountId })
    } catch (error) {
      // With its folder the account would count as an old one at the next attempt, and be given to no agent.
      if (pairing.isNew && !signal.aborted) await removeCredentials(accountId)
      this.scanned.delete(pairing)
      if (signal.aborted) return
      logger.error('[WhatsAppLogin] Pairing failed:', error)
      if (this.pairing === pairing) this.pairing = undefined
      this.emit('error', errorText(error))
      // The page takes its code away at any error, also at that of another account.
      if (this.pairing?.code) this.emit('qr', this.pairing.code)
    }
  }

  /**
   * An account counts as connected as soon as its folder exists, so the folder is filled elsewhere and moved there
   * last.
   */
  private async fillFolder(pairing: Pairing, signal: AbortSignal): Promise<void> {
    const { client, createQrMatrix } = this.loadRuntime()
    const staging = await makeStagingFolder()
    const folder = join(staging, pairing.accountId)
    const place = placeOf(pairing.accountId)
    const keep = () => copyWithinQuit(folder, place)
    const onQr = (raw: string) => {
      pairing.code = { qr: renderQrPngBase64(createQrMatrix(raw)), raw }
      this.emit('qr', pairing.code)
    }
    const onScanned = () => {
      this.pairing = undefined
      this.scanned.add(pairing)
      quitSignal.addEventListener('abort', keep)
      this.emit('scanned', { accountId: pairing.accountId })
    }
    try {
      // An account id that can't name a folder fails here, before a phone is paired.
      await mkdir(folder, { mode: 0o700 })
      await pairPhone(folder, { client, signal, onQr, onScanned, waits: this.waits })
      pairing.isNew = !existsSync(place)
      await replaceFolder(folder, place)
    } finally {
      quitSignal.removeEventListener('abort', keep)
      await rm(staging, { recursive: true, force: true })
    }
  }
}

/** Where the agent runtime looks for an account's credentials. */
const placeOf = (accountId: string) => join(getWhatsAppCredentialsDir(), accountId)

async function removeCredentials(accountId: string): Promise<void> {
  try {
    await rm(placeOf(accountId), { recursive: true, force: true, maxRetries: 3 })
  } catch (error) {
    logger.error('[WhatsAppLogin] The credentials of an account that is not connected stay:', error)
  }
}

/** Keeps a phone's credentials while the application quits, which waits for nothing that takes its time. */
function copyWithinQuit(folder: string, place: string): void {
  try {
    rmSync(place, { recursive: true, force: true })
    mkdirSync(place, { recursive: true, mode: 0o700 })
    for (const name of readdirSync(folder)) copyFileSync(join(folder, name), join(place, name))
  } catch (error) {
    logger.error('[WhatsAppLogin] The credentials of a paired phone could not be kept:', error)
  }
}

/** Makes a folder for the credentials of one pairing, and deletes those that a killed process has left behind. */
async function makeStagingFolder(): Promise<string> {
  const parent = join(getOpenClawConfigDir(), '.staging')
  const prefix = 'pairing-'
  const own = `${prefix}${process.pid}-`
  await mkdir(parent, { recursive: true })
  for (const name of await readdir(parent)) {
    if (!name.startsWith(prefix) || name.startsWith(own)) continue
    await rm(join(parent, name), { recursive: true, force: true })
  }
  return await mkdtemp(join(parent, own))
}

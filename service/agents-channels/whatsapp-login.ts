import { EventEmitter } from 'node:events'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import { logger } from '../core/logger'
import { quitSignal } from '../core/quitting'
import { isFolderName } from '../runtime-files/agents'
import { getWhatsAppCredentialsDir } from '../runtime-files/configured-channels'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { replaceFolder } from '../runtime-files/replace-folder'
import { pairPhone, WAITS } from './whatsapp-pairing'
import { renderQrPngBase64 } from './whatsapp-qr-image'
import { loadWhatsAppRuntime } from './whatsapp-runtime'

interface QrCode {
  /** The picture, a PNG in Base64. */
  qr: string
  /** What the picture says. */
  raw: string
}

export interface WhatsAppLoginEvents {
  qr: [QrCode]
  success: [{ accountId: string }]
  error: [string]
}

interface Pairing {
  accountId: string
  /** The last one shown. */
  code?: QrCode
  controller: AbortController
}

/** Pairs a phone's WhatsApp by a code that the phone scans, one at a time. The runtime takes it from there. */
export class WhatsAppLoginManager extends EventEmitter<WhatsAppLoginEvents> {
  private pairing: Pairing | undefined

  constructor(
    private readonly loadRuntime = loadWhatsAppRuntime,
    private readonly waits = WAITS,
  ) {
    super()
  }

  /** Codes and the outcome come as events. Asked again for the same account, it shows the last code again. */
  async start(accountId = 'default'): Promise<void> {
    if (!isFolderName(accountId)) throw new Error(`"${accountId}" can't be the id of a WhatsApp account`)
    if (this.pairing?.accountId === accountId) {
      if (this.pairing.code) this.emit('qr', this.pairing.code)
      return
    }
    await this.stop()
    this.pairing = { accountId, controller: new AbortController() }
    void this.pair(this.pairing)
  }

  /** Tells nobody. */
  async stop(): Promise<void> {
    this.pairing?.controller.abort(new Error('The pairing was cancelled'))
    this.pairing = undefined
  }

  private async pair(pairing: Pairing): Promise<void> {
    const { accountId, controller } = pairing
    const signal = AbortSignal.any([controller.signal, quitSignal])
    logger.info(`[WhatsAppLogin] Connecting for ${accountId}`)
    try {
      await this.fillFolder(pairing, signal)
      logger.info(`[WhatsAppLogin] Paired ${accountId}`)
      this.emit('success', { accountId })
    } catch (error) {
      if (signal.aborted) return
      logger.error('[WhatsAppLogin] Pairing failed:', error)
      if (this.pairing === pairing) this.pairing = undefined
      this.emit('error', errorText(error))
    }
  }

  /** An account counts as connected once it has its folder, so it gets that in the end. */
  private async fillFolder(pairing: Pairing, signal: AbortSignal): Promise<void> {
    const { client, createQrMatrix } = this.loadRuntime()
    const staging = join(getOpenClawConfigDir(), '.staging')
    await mkdir(staging, { recursive: true })
    const folder = await mkdtemp(join(staging, 'whatsapp-'))
    const onQr = (raw: string) => {
      pairing.code = { qr: renderQrPngBase64(createQrMatrix(raw)), raw }
      this.emit('qr', pairing.code)
    }
    try {
      await pairPhone(folder, { client, signal, onQr, waits: this.waits })
      // From here on it is too late to cancel.
      this.pairing = undefined
      await replaceFolder(folder, join(getWhatsAppCredentialsDir(), pairing.accountId))
    } finally {
      await rm(folder, { recursive: true, force: true })
    }
  }
}

import { EventEmitter } from 'node:events'

export interface WhatsAppLoginEvents {
  qr: [{ qr: string; raw: string }]
  success: [{ accountId: string }]
  error: [string]
}

/** Pairs WhatsApp by a QR code. It has no connection to WhatsApp yet. */
export class WhatsAppLoginManager extends EventEmitter<WhatsAppLoginEvents> {
  async start(_accountId = 'default'): Promise<void> {
    throw new Error("This version of Kelvane can't connect to WhatsApp")
  }

  async stop(): Promise<void> {}
}

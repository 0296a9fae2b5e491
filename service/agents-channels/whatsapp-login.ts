import { EventEmitter } from 'node:events'

export interface WhatsAppLoginEvents {
  qr: [{ qr: string; raw: string }]
  success: [{ accountId: string }]
  error: [string]
}

/** Pairs WhatsApp by a QR code. It has no connection to WhatsApp yet, so there is nothing to tell. */
export const whatsAppLoginManager = new EventEmitter<WhatsAppLoginEvents>()

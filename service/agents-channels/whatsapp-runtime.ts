import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { WHATSAPP_CLIENT } from '#contract/build-settings'
import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import { getOpenClawDir, getOpenClawResolvedDir } from '../runtime-files/folders'
import type { QrMatrix } from './whatsapp-qr-image'

/** What we use of the package with which the agent runtime speaks to WhatsApp. */
export interface WhatsAppClient {
  makeWASocket: (options: object) => WhatsAppSocket
  /** Keeps a phone's pairing in a folder, where the runtime finds it. */
  useMultiFileAuthState: (folder: string) => Promise<{ state: AuthState; saveCreds: () => Promise<void> }>
  fetchLatestWaWebVersion: () => Promise<{ version: unknown }>
  DisconnectReason: { loggedOut: number }
}

interface AuthState {
  /** `me` names the phone, as soon as it has scanned the code. */
  creds: { me?: unknown }
}

export interface WhatsAppSocket {
  ev: {
    on(event: 'creds.update', listener: () => void): void
    on(event: 'connection.update', listener: (update: ConnectionUpdate) => void): void
  }
  end: (error: undefined) => unknown
}

export interface ConnectionUpdate {
  connection?: 'connecting' | 'open' | 'close'
  /** The text of the code that the phone is to scan. */
  qr?: string
  lastDisconnect?: { error?: Error & { output?: { statusCode?: number } } }
}

interface WhatsAppRuntime {
  client: WhatsAppClient
  createQrMatrix: (text: string) => QrMatrix
}

type QrCode = QrMatrix & { addData(text: string): void; make(): void }

/** Loads WhatsApp's client and the maker of QR codes. Both packages lie beside the agent runtime. */
export function loadWhatsAppRuntime(): WhatsAppRuntime {
  if (!WHATSAPP_CLIENT) throw new Error(reasonText("This version of Kelvane can't connect to WhatsApp"))
  const qrFolder = join(findPackage('qrcode-terminal'), 'vendor', 'QRCode')
  const QRCode = load<new (version: number, correction: number) => QrCode>(qrFolder)
  const { L } = load<{ L: number }>(join(qrFolder, 'QRErrorCorrectLevel'))
  return {
    client: load<WhatsAppClient>(findPackage(WHATSAPP_CLIENT)),
    createQrMatrix(text) {
      // -1 stands for the smallest version of QR codes that holds the text.
      const code = new QRCode(-1, L)
      code.addData(text)
      code.make()
      return code
    },
  }
}

function findPackage(name: string): string {
  const folders = [getOpenClawResolvedDir(), getOpenClawDir()]
  let failure: unknown
  for (const folder of folders) {
    try {
      return dirname(createRequire(join(folder, 'package.json')).resolve(`${name}/package.json`))
    } catch (error) {
      failure = error
    }
  }
  throw new Error(
    `Failed to resolve "${name}" from OpenClaw context. openclawPath=${folders[1]}, resolvedPath=${folders[0]}. ${errorText(failure)}`,
    { cause: failure },
  )
}

const load = <T>(path: string): T => createRequire(join(path, 'package.json'))(path) as T

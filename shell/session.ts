import type {
  DisplayMediaRequestHandlerHandlerRequest,
  HeadersReceivedResponse,
  OnHeadersReceivedListenerDetails,
  ProxyConfig,
  Session,
  Streams,
  WebContents,
  WebRequest,
} from 'electron'
import { ipcMain } from './ipc-main'

type DisplayMediaHandler = Parameters<Session['setDisplayMediaRequestHandler']>[0]
type PermissionHandler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>
type HeadersListener = (
  details: OnHeadersReceivedListenerDetails,
  callback: (answer: HeadersReceivedResponse) => void,
) => void

/** The session's settings, read by new windows and by the service process's own requests. */
export const rules = {
  permission: undefined as PermissionHandler | undefined,
  headers: undefined as { urls: string[]; listener: HeadersListener } | undefined,
  proxy: {} as ProxyConfig,
  displayMedia: null as DisplayMediaHandler,
}

/** What a page gets that wants to capture the screen: an error's name, or which tracks. */
export type DisplayCapture = { error: string } | { picture: boolean; sound: 'none' | 'live' | 'ended' }

ipcMain.handle('getDisplayMedia', async (): Promise<DisplayCapture> => {
  const handler = rules.displayMedia
  if (!handler) return { error: 'NotSupportedError' }
  const streams = await new Promise<Streams | null>(resolve =>
    handler({ frame: {} } as DisplayMediaRequestHandlerHandlerRequest, resolve),
  )
  if (!streams) return { error: 'NotAllowedError' }
  // macOS reports no error when it refuses the sound: the track has merely ended.
  const sound = process.env['KELVANE_NO_COMPUTER_SOUND'] ? 'ended' : 'live'
  return { picture: Boolean(streams.video), sound: streams.audio ? sound : 'none' }
})

/** Chromium takes its proxy when it starts; a later change holds from the next start on. */
export function proxySwitches(): string[] {
  const { mode, proxyRules, proxyBypassRules } = rules.proxy
  if (mode === 'direct' || (!proxyRules && mode !== 'system')) return []
  return [
    ...(proxyRules ? [`--proxy-server=${proxyRules}`] : []),
    ...(proxyBypassRules ? [`--proxy-bypass-list=${proxyBypassRules}`] : []),
  ]
}

function onHeadersReceived(...args: unknown[]): void {
  const [filter, listener] = args.length > 1 ? args : [{ urls: ['*://*/*'] }, args[0]]
  // One listener for each session, as in Electron: a later one replaces it.
  rules.headers = listener
    ? { urls: (filter as { urls: string[] }).urls, listener: listener as HeadersListener }
    : undefined
}

type Used =
  | 'clearStorageData'
  | 'closeAllConnections'
  | 'flushStorageData'
  | 'setDisplayMediaRequestHandler'
  | 'setPermissionRequestHandler'
  | 'setProxy'

const defaultSession: Pick<Session, Used> & { webRequest: Pick<WebRequest, 'onHeadersReceived'> } = {
  // Only the installed application on Windows clears storage, and that runs in Electron.
  clearStorageData: async () => undefined,
  closeAllConnections: async () => undefined,
  // Nothing to do: Chromium is a process of its own here and saves its storage even if this process ends at once.
  flushStorageData: () => undefined,
  setDisplayMediaRequestHandler: handler => void (rules.displayMedia = handler),
  setPermissionRequestHandler: handler => void (rules.permission = handler ?? undefined),
  setProxy: async config => void (rules.proxy = config),
  webRequest: { onHeadersReceived },
}

export const session = { defaultSession }

/** Each permission in Electron's name, followed by Chromium's names for it. */
const PERMISSIONS: [Parameters<PermissionHandler>[1], string[]][] = [
  ['media', ['camera', 'microphone']],
  ['speaker-selection', ['speaker-selection']],
  ['display-capture', ['display-capture']],
  ['clipboard-sanitized-write', ['clipboard-write']],
  ['clipboard-read', ['clipboard-read']],
  ['notifications', ['notifications']],
  ['geolocation', ['geolocation']],
  ['loopback-network', ['loopback-network']],
  ['local-network-access', ['local-network-access']],
]

/** Asks the application's rule once for each permission, since Chromium wants to know before a page asks. */
export function permissionAnswers(
  contents: WebContents,
  requestingUrl: string,
): { name: string; granted: boolean }[] {
  return PERMISSIONS.flatMap(([permission, names]) => {
    let granted = true
    rules.permission?.(contents, permission, answer => (granted = answer), {
      isMainFrame: true,
      requestingUrl,
    } as Parameters<PermissionHandler>[3])
    return names.map(name => ({ name, granted }))
  })
}

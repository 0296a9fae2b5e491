import { vi } from 'vitest'
import { toast } from '../chrome/toast'
import { sendUpload, type Upload } from './upload-content'

export interface RelayedRequest {
  url: string
  method: string
  headers: Record<string, string>
  body?: string | null
  bodyEncoding?: string
  binaryResponse?: boolean
  timeoutMs?: number
}

export interface RelayedReply {
  status?: number
  headers?: Record<string, string>
  /** Text, or anything else as its JSON. */
  body?: unknown
  /** Why the cloud was never reached. */
  failure?: string
}

type Cloud = (request: RelayedRequest) => RelayedReply | Promise<RelayedReply>

const storageOf = (entries: Map<string, string>) => ({
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => void entries.set(key, value),
  removeItem: (key: string) => void entries.delete(key),
})
const storage = new Map<string, string>()
const sessionEntries = new Map<string, string>()
const localStorage = storageOf(storage)
// Stores and texts read these globals when they are loaded, so a test imports this file before them.
vi.stubGlobal('localStorage', localStorage)
vi.stubGlobal('sessionStorage', storageOf(sessionEntries))
vi.stubGlobal('window', { localStorage })
vi.stubGlobal('navigator', { language: 'en' })
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw))
vi.stubGlobal('cancelAnimationFrame', clearTimeout)

interface ServiceCall {
  /** "RPC": `path` is a method of the gateway. */
  method: string
  path: string
  body: Record<string, unknown>
}

/** For tests: `answer` replies for the service process and the gateway behind it. When it throws, the gateway refuses. */
export function fakeService(answer: (call: ServiceCall) => unknown): void {
  const invoke = async (
    channel: string,
    call: string | { method: string; path: string; body: string | null },
    params = {},
  ) => {
    if (channel === 'app:getPath') return '/home/mira'
    if (typeof call === 'string') {
      try {
        return { success: true, result: await answer({ method: 'RPC', path: call, body: params }) }
      } catch (error) {
        return { success: false, error: String(error) }
      }
    }
    const body = JSON.parse(call.body ?? '{}') as ServiceCall['body']
    return { ok: true, data: { status: 200, ok: true, json: await answer({ ...call, body }) } }
  }
  vi.stubGlobal('window', { bridge: { ipc: { invoke, on: () => () => undefined } }, localStorage })
}

/** For tests: a page whose service process relays to `cloud` and keeps the session. */
export function fakePage(cloud: Cloud = () => ({ body: {} })) {
  storage.clear()
  sessionEntries.clear()
  const page = {
    cloud,
    requests: [] as RelayedRequest[],
    storage,
    /** The session storage of the page. */
    sessionEntries,
    navigator: { onLine: true },
    /** The service process's copy of the session. */
    hostSession: {} as unknown,
    /** The service process can't store it. */
    isDiskFull: false,
  }
  async function relay(request: RelayedRequest) {
    page.requests.push(request)
    const reply = await page.cloud(request)
    const { status = 200, headers = { 'content-type': 'application/json' }, body, failure } = reply
    if (failure) return { success: false, error: failure }
    const text = typeof body === 'string' ? body : body === undefined ? '' : JSON.stringify(body)
    return { success: true, status, headers, body: request.binaryResponse ? btoa(text) : text }
  }
  fakeService(({ path, method, body }) => {
    if (path === '/api/http-proxy') return relay(body as unknown as RelayedRequest)
    if (method === 'GET') return page.hostSession
    if (page.isDiskFull) return { success: false, error: 'No space is left on the disk' }
    page.hostSession = method === 'PUT' ? body : {}
    return { success: true }
  })
  // Uploads don't use the bridge: a worker sends them to the local HTTP API.
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) =>
    Response.json(await relay(JSON.parse(body) as RelayedRequest)),
  )
  vi.stubGlobal(
    'Worker',
    class {
      onmessage = (_message: { data: unknown }): void => undefined
      terminate = (): void => undefined
      postMessage = (upload: Upload) =>
        void sendUpload(upload).then(answer => this.onmessage({ data: { answer } }))
    },
  )
  vi.stubGlobal('navigator', page.navigator)
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  return page
}

/** The envelope around an operation's result. */
export const operationReply = (payload: unknown): RelayedReply => ({
  body: { status: 0, data: { resources: [{ payload }] } },
})

/** Texts of the toasts shown since the last call. */
export function takeToasts(): unknown[] {
  const texts = toast.getToasts().map(shown => ('title' in shown ? shown.title : undefined))
  toast.dismiss()
  return texts
}

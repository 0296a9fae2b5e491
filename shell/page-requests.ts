import type { OnHeadersReceivedListenerDetails } from 'electron'
import { askForPageLogin, authInfo } from './http-login'
import { proxySwitches, rules } from './session'

interface PausedRequest {
  requestId: string
  request: { url: string; method: string }
  frameId: string
  resourceType: string
  responseStatusCode?: number
  responseHeaders?: { name: string; value: string }[]
}

interface LoginWish {
  requestId: string
  request: { url: string }
  authChallenge: { source?: 'Server' | 'Proxy'; origin: string; scheme: string; realm: string }
}

/** The page whose requests are judged. */
interface Asking {
  contents: { id: number }
  mainFrame: string
  mayNavigate: (url: string) => boolean
  /** A command to Chromium. */
  send: (method: string, params: object) => void
}

/** The requests that Chromium shall pause until `judgeRequests` has decided; it doesn't report any others. */
export const stoppedRequests = () => ({
  // Otherwise Chromium waits for ever when a proxy wants a login.
  handleAuthRequests: proxySwitches().length > 0,
  patterns: [
    { resourceType: 'Document', requestStage: 'Request' },
    ...(proxySwitches().length > 0 ? [{ urlPattern: '*' }] : []),
    ...(rules.headers?.urls ?? []).map(urlPattern => ({ urlPattern, requestStage: 'Response' })),
  ],
})

export function judgeRequests({ contents, mainFrame, mayNavigate, send }: Asking) {
  /** Requests that have been given a login. One that asks again was refused, and the application is told so. */
  const loggingIn = new Set<string>()

  /** Decides on a navigation before it begins, and on an answer's headers before the page sees them. */
  function judge(paused: PausedRequest): void {
    const { requestId, request, frameId, resourceType, responseStatusCode } = paused
    if (responseStatusCode !== undefined) return rewriteHeaders(paused)
    // Without a status the request hasn't been sent yet, or it has failed.
    const navigates = resourceType === 'Document' && frameId === mainFrame
    if (navigates && !mayNavigate(request.url))
      send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    else send('Fetch.continueRequest', { requestId })
  }

  function rewriteHeaders({ requestId, request, responseStatusCode, responseHeaders = [] }: PausedRequest) {
    if (!rules.headers) return send('Fetch.continueResponse', { requestId })
    const byName: Record<string, string[]> = {}
    for (const { name, value } of responseHeaders) (byName[name] ??= []).push(value)
    const details = {
      url: request.url,
      method: request.method,
      responseHeaders: byName,
      statusCode: responseStatusCode,
      webContentsId: contents.id,
    } as OnHeadersReceivedListenerDetails
    rules.headers.listener(details, answer => {
      if (answer.cancel) return send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
      const headers = Object.entries(answer.responseHeaders ?? byName)
      send('Fetch.continueResponse', {
        requestId,
        responseCode: responseStatusCode,
        responseHeaders: headers.flatMap(([name, values]) => [values].flat().map(value => ({ name, value }))),
      })
    })
  }

  async function logIn({ requestId, request, authChallenge }: LoginWish): Promise<void> {
    const { source, origin, scheme, realm } = authChallenge
    const info = authInfo(source === 'Proxy', origin, scheme, realm)
    const firstAuthAttempt = !loggingIn.has(requestId)
    loggingIn.add(requestId)
    const login = await askForPageLogin(contents, { url: request.url, firstAuthAttempt }, info)
    if (!login) loggingIn.delete(requestId)
    const authChallengeResponse = login
      ? { response: 'ProvideCredentials', ...login }
      : { response: 'CancelAuth' }
    send('Fetch.continueWithAuth', { requestId, authChallengeResponse })
  }

  return { judge, logIn }
}

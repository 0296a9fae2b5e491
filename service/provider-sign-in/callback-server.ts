import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'

/** The page that the user's browser gets. A code or an error decides the sign-in; without both it goes on. */
export interface CallbackReply {
  status: number
  body: string
  code?: string
  error?: string
}

export interface CallbackServer {
  /** Rejects when the provider's page has refused the sign-in. */
  code: Promise<string>
  /** Undefined when the browser hasn't brought a code by then. */
  codeWithin(ms: number): Promise<string | undefined>
  close(): void
}

/** "localhost" means both addresses, and the browser may try either. */
const LOCALHOST = ['127.0.0.1', '::1']
const NOT_FOUND = { status: 404, body: 'Not found' }
const NO_SUCH_ADDRESS = ['EADDRNOTAVAIL', 'EAFNOSUPPORT']

/**
 * Listens at the address to which the provider's page sends the browser when the user has decided. Raises when another
 * program listens there already. The signal closes the server.
 */
export async function openCallbackServer(
  redirectUri: string,
  replyTo: (query: URLSearchParams) => CallbackReply,
  signal: AbortSignal,
): Promise<CallbackServer> {
  signal.throwIfAborted()
  const { hostname, port, pathname } = new URL(redirectUri)
  let decide: (reply: CallbackReply) => void = () => undefined
  const code = new Promise<string>((resolve, reject) => {
    decide = reply => {
      if (reply.code) resolve(reply.code)
      else if (reply.error) reject(new Error(reply.error))
    }
    signal.addEventListener('abort', () => reject(signal.reason), { once: true })
  })
  // Node would end the process if the promise rejected before anybody waits for it.
  code.catch(() => undefined)

  const answer: RequestListener = (request, response) => {
    const [path, query] = (request.url ?? '').split('?')
    const reply = path === pathname ? replyTo(new URLSearchParams(query)) : NOT_FOUND
    const type = reply.body.startsWith('<') ? 'text/html; charset=utf-8' : 'text/plain'
    // A connection that is kept open would outlive the server.
    response.writeHead(reply.status, { 'Content-Type': type, Connection: 'close' }).end(reply.body)
    // The browser gets its whole page first: a decision may close the server, and every connection with it.
    response.once('close', () => decide(reply))
  }
  const servers = (hostname === 'localhost' ? LOCALHOST : [hostname]).map(host => {
    // An error after the server's start concerns one connection only.
    const server = createServer(answer).on('error', () => undefined)
    return { host, server }
  })
  const close = () => {
    for (const { server } of servers) {
      server.close()
      // Browsers keep a spare connection, through which the next sign-in's code would come to this server.
      server.closeAllConnections()
    }
  }
  signal.addEventListener('abort', close, { once: true })
  try {
    for (const { host, server } of servers) {
      await once(server.listen(Number(port), host), 'listening').catch((error: NodeJS.ErrnoException) => {
        if (host === '127.0.0.1' || !NO_SUCH_ADDRESS.includes(error.code ?? '')) throw error
      })
    }
    // Closing has no effect on a server that is still about to listen.
    signal.throwIfAborted()
  } catch (error) {
    close()
    throw error
  }
  return {
    code,
    codeWithin: ms => Promise.race([code, sleep(ms, undefined, { signal, ref: false })]),
    close,
  }
}

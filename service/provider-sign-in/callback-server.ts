import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'

/** What the user's browser is told, and how it decides the sign-in, if it does. */
export interface CallbackReply {
  status: number
  body: string
  code?: string
  error?: string
}

export interface CallbackServer {
  /** Fails with what the provider's page has refused. */
  code: Promise<string>
  /** Undefined when the browser isn't back by then. */
  codeWithin(ms: number): Promise<string | undefined>
  close(): void
}

/** "localhost" means both, and the browser may try either. */
const LOCALHOST = ['127.0.0.1', '::1']
const NOT_FOUND = { status: 404, body: 'Not found' }
const NO_SUCH_ADDRESS = ['EADDRNOTAVAIL', 'EAFNOSUPPORT']

/**
 * Listens where the provider's page sends the browser when the user has decided. Raises when another program does so
 * already. The signal closes it.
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
  // It may fail before anybody waits for it.
  code.catch(() => undefined)

  const answer: RequestListener = (request, response) => {
    const [path, query] = (request.url ?? '').split('?')
    const reply = path === pathname ? replyTo(new URLSearchParams(query)) : NOT_FOUND
    const type = reply.body.startsWith('<') ? 'text/html; charset=utf-8' : 'text/plain'
    // A connection that is kept would outlive the server.
    response.writeHead(reply.status, { 'Content-Type': type, Connection: 'close' }).end(reply.body)
    // Not before the browser has its page: a decision may close the server, and every connection with it.
    response.once('close', () => decide(reply))
  }
  const servers = (hostname === 'localhost' ? LOCALHOST : [hostname]).map(host => {
    // An error after its start concerns one connection only.
    const server = createServer(answer).on('error', () => undefined)
    return { host, server }
  })
  const close = () => {
    for (const { server } of servers) {
      server.close()
      // Browsers keep a spare one, through which the next sign-in's code would come to this server.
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

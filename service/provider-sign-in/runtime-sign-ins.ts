import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { isJsonObject, textOf } from '../core/json-object'
import { logger } from '../core/logger'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { getOpenClawDir } from '../runtime-files/folders'
import type { SignedIn, SignInContext } from './sign-in'

/** What the runtime's functions are given. They tell the user's code and where to confirm it through `note`. */
interface PortalOAuthContext {
  region: string
  openUrl: (address: string) => Promise<void>
  note: (message: string, title?: string) => Promise<void>
  progress: Record<'update' | 'stop', (message?: string) => void>
}

type PortalLogin = (context: PortalOAuthContext) => Promise<unknown>

/** The agent runtime may bring a way to sign in of its own, which knows best what the provider wants at present. */
export async function findRuntimeSignIn(
  extension: string,
  exportName: string,
): Promise<((context: SignInContext) => Promise<SignedIn>) | undefined> {
  const path = join(getOpenClawDir(), 'extensions', extension, 'oauth.js')
  if (!existsSync(path)) return undefined
  try {
    const module = (await import(/* @vite-ignore */ pathToFileURL(path).href)) as Record<string, unknown>
    const login = module[exportName]
    if (typeof login === 'function') return context => signIn(login as PortalLogin, context)
  } catch (error) {
    logger.warn(`[DeviceOAuth] Optional module unavailable: ${extension}`, error)
  }
  return undefined
}

async function signIn(login: PortalLogin, context: SignInContext): Promise<SignedIn> {
  const { signal, region, openUrl, showCode, log } = context
  signal.throwIfAborted()
  const token = await withProxyAwareFetch(() =>
    Promise.race([
      // The runtime's function can't be stopped: after an abort nobody waits for it any longer.
      new Promise<never>((_, reject) => {
        signal.addEventListener('abort', () => reject(signal.reason), { once: true })
      }),
      login({
        region,
        openUrl: async address => void openUrl(address).catch(() => log('The browser could not be opened')),
        note: async message => {
          const { verificationUri, userCode } = parseNote(message)
          if (verificationUri && userCode) showCode({ verificationUri, userCode })
        },
        // These messages may hold codes, which don't belong in the log.
        progress: { update: () => undefined, stop: () => undefined },
      }),
    ]),
  )
  const { access, refresh, expires, resourceUrl } = isJsonObject(token) ? token : {}
  const [accessToken, refreshToken] = [textOf(access), textOf(refresh)]
  if (!accessToken || !refreshToken) throw new Error('The sign-in has ended without tokens')
  return {
    tokens: { type: 'oauth', accessToken, refreshToken, expiresAt: Number(expires) || 0 },
    baseUrl: textOf(resourceUrl) || undefined,
  }
}

/** Reads a note such as "Open https://… to approve access. If prompted, enter the code ABCD-1234." */
export function parseNote(message: string): { verificationUri?: string; userCode?: string } {
  const verificationUri = /open\s+(https?:\/\/\S+)\s+to/i.exec(message)?.[1]
  const inAddress =
    verificationUri && URL.canParse(verificationUri)
      ? new URL(verificationUri).searchParams.get('user_code')
      : undefined
  const userCode = inAddress || /enter.*?code\s+([a-z\d][\w-]{3,})/i.exec(message)?.[1]
  return { verificationUri, userCode }
}

let running = 0
let plainFetch = globalThis.fetch

/** The runtime's functions use the process's own `fetch`, which knows nothing of the application's proxy. */
async function withProxyAwareFetch<T>(work: () => Promise<T>): Promise<T> {
  if (running++ === 0) {
    plainFetch = globalThis.fetch
    globalThis.fetch = (input, init) => proxyAwareFetch(input, init)
  }
  try {
    return await work()
  } finally {
    if (--running === 0) globalThis.fetch = plainFetch
  }
}

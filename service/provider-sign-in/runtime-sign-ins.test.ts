/*
 * Checks how a sign-in function that the runtime brings along is found, called and read. The first
 * test writes a small module into a temporary runtime folder and runs it through
 * `findRuntimeSignIn`; the second feeds single notes to `parseNote`.
 */
import { expect, test, vi } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { findRuntimeSignIn, parseNote } from './runtime-sign-ins'
import type { SignInContext } from './sign-in'

const home = useRuntimeHome()
const extension = 'node_modules/openclaw/extensions/minimax-portal-auth'

test('the runtime’s own way to sign in is used, with the application’s proxy', async () => {
  // Asked before the module is written, so this covers a runtime without the extension.
  expect(await findRuntimeSignIn('minimax-portal-auth', 'login')).toBeUndefined()
  home.write(`${extension}/package.json`, { type: 'module' })
  // The module keeps the `fetch` it finds while loading and compares it when called. 'proxy' as
  // access token therefore proves that `fetch` was replaced for the call.
  home.write(
    `${extension}/oauth.js`,
    `const plainFetch = fetch
    export async function login({ region, note, openUrl }) {
      await note('Open https://a.test/' + region + ' to approve access.\\nEnter the code ABCD-1.')
      await openUrl('https://a.test')
      return { access: fetch === plainFetch ? 'plain' : 'proxy', refresh: 'r', expires: 5, resourceUrl: 'b.test' }
    }`,
  )
  const showCode = vi.fn<SignInContext['showCode']>()
  const context = {
    region: 'cn',
    showCode,
    signal: new AbortController().signal,
    // A browser that doesn't open must not end the sign-in, since the user still sees the code.
    openUrl: () => Promise.reject(new Error('No browser')),
    log: () => undefined,
  } as unknown as SignInContext
  const plainFetch = globalThis.fetch
  const signIn = await findRuntimeSignIn('minimax-portal-auth', 'login')
  const signedIn = await signIn?.(context)
  expect(signedIn).toMatchObject({ tokens: { accessToken: 'proxy', expiresAt: 5 }, baseUrl: 'b.test' })
  // The process's own `fetch` has to be back once the last sign-in is over.
  expect(globalThis.fetch).toBe(plainFetch)
  expect(showCode).toHaveBeenCalledWith({ verificationUri: 'https://a.test/cn', userCode: 'ABCD-1' })
})

// The code in the address wins over the one in the text. In the second note the tab ends the
// address and the full stop isn't part of the code. The third gives nothing: its address isn't
// http, and 'ABC' is shorter than the four characters a code needs.
test.each([
  [
    'Open https://a.test/?user_code=WXYZ to go on.\nEnter the code ABCD.',
    'https://a.test/?user_code=WXYZ',
    'WXYZ',
  ],
  ['open http://a.test\tto approve. If prompted, enter this code AB-12_x.', 'http://a.test', 'AB-12_x'],
  ['Open file:///a to approve. Enter the code ABC', undefined, undefined],
])('reads the note "%s"', (note, verificationUri, userCode) => {
  expect(parseNote(note)).toEqual({ verificationUri, userCode })
})

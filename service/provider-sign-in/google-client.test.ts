import { chmodSync, existsSync, mkdirSync, symlinkSync } from 'node:fs'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startProviders, type Providers } from '../../standins/providers/server'
import { tarball } from '../../standins/providers/tarball'
import { runCommand, type CommandRunner } from '../core/run-command'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ensureOAuthClientConfig } from './google-client'
import type { SignInContext } from './sign-in'

const home = useRuntimeHome()
let providers: Providers
beforeAll(async () => void (providers = await startProviders({ port: 0 })))
afterAll(() => providers.close())
beforeEach(() => vi.stubEnv('PATH', `${home.at('bin')}:/usr/bin:/bin`))

const text = (name: string) =>
  `const id = '7-${name}.apps.googleusercontent.com', secret = 'GOCSPX-${name}_1'`
const clientOf = (name: string) => ({
  clientId: `7-${name}.apps.googleusercontent.com`,
  clientSecret: `GOCSPX-${name}_1`,
})
const trial = {
  clientId: '310555019-kelvanetrial.apps.googleusercontent.com',
  clientSecret: 'GOCSPX-kelvane-trial',
}

function contextOf(changes: Partial<SignInContext> = {}): SignInContext {
  const nothing = () => Promise.reject(new Error('Nobody is there'))
  return {
    signal: new AbortController().signal,
    region: 'global',
    fetch: (address, init) => fetch(address, init),
    log: () => undefined,
    openUrl: nothing,
    askForCode: nothing,
    showCode: () => undefined,
    ...changes,
  }
}

/** An npm that names its registry but fails to install anything. */
const brokenNpm: CommandRunner = async (program, args, options) => {
  if (program === 'tar') return runCommand(program, args, options)
  const isQuestion = args[0] === 'config'
  const stdout = isQuestion ? `${providers.url.replace('//', '//mira:secret@')}/registry/\n` : ''
  return { code: isQuestion ? 0 : null, stdout, stderr: '', timedOut: !isQuestion }
}

test.skipIf(process.platform === 'win32')(
  'the environment comes first, then an installed program, then our own copy',
  async () => {
    home.write('.tern-wick/gemini-cli/node_modules/@google/gemini-cli-core/lib/a/oauth2.js', text('own'))
    expect(await ensureOAuthClientConfig(contextOf())).toEqual(clientOf('own'))

    const core = 'gemini/node_modules/@google/gemini-cli-core/dist/code_assist/oauth2.js'
    home.write(core, text('installed'))
    home.write('gemini/dist/index.js', '')
    chmodSync(home.at('gemini/dist/index.js'), 0o755)
    mkdirSync(home.at('bin'))
    symlinkSync(home.at('gemini/dist/index.js'), home.at('bin/gemini'))
    expect(await ensureOAuthClientConfig(contextOf())).toEqual(clientOf('installed'))

    vi.stubEnv('GEMINI_CLI_OAUTH_CLIENT_ID', ' mine ')
    expect(await ensureOAuthClientConfig(contextOf())).toEqual({ clientId: 'mine' })
  },
)

test('where npm hangs, the package is downloaded, once', async () => {
  expect(await ensureOAuthClientConfig(contextOf(), brokenNpm)).toEqual(trial)
  const offline = () => Promise.reject(new Error('No network'))
  expect(await ensureOAuthClientConfig(contextOf({ fetch: offline }), brokenNpm)).toEqual(trial)
})

test.each(['package/../../../evil', 'package/', '../evil', ''])(
  'a package whose path begins with "%s" writes nothing outside its folder',
  async prefix => {
    const path = prefix.endsWith('evil') ? prefix : `${prefix}${home.at('evil')}`
    const packed = tarball({ [path]: 'evil', 'package/dist/code_assist/oauth2.js': text('evil') })
    const download = vi
      .fn<SignInContext['fetch']>()
      .mockResolvedValueOnce(new Response('{"dist":{"tarball":"http://a.test"}}'))
      .mockResolvedValueOnce(new Response(new Uint8Array(packed)))
    await ensureOAuthClientConfig(contextOf({ fetch: download }), brokenNpm).catch(() => undefined)
    expect(download).toHaveBeenCalledTimes(2)
    for (const place of ['evil', '.tern-wick/evil', '.tern-wick/gemini-cli/evil']) {
      expect(existsSync(home.at(place))).toBe(false)
    }
  },
)

test('whoever cancels doesn’t wait for npm', async () => {
  const controller = new AbortController()
  const hangingNpm: CommandRunner = (_program, _args, options) => {
    setTimeout(() => controller.abort(new Error('Cancelled')))
    return runCommand('sleep', ['60'], options)
  }
  const { signal } = controller
  await expect(ensureOAuthClientConfig(contextOf({ signal }), hangingNpm)).rejects.toThrow('Cancelled')
})

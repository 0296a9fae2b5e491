/*
 * Starts the real server on a free port, with its home in a temporary folder, and tests who may
 * call it, the event stream, the relay and a number of routes. Requests take two ways: `call`
 * sends plain HTTP as another program or a web page would, while `relay`, and `api` on top of it,
 * calls as the application itself. The tests share one server, one event bus and one set of stored
 * settings, so what one test writes is there for those after it.
 */
import { app } from 'electron'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer, request as httpRequest, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { HostEventBus } from '../core/event-bus'
import { createSettingsChanges } from '../desktop/settings-changes'
import { GatewayManager } from '../gateway/manager'
import { relay } from '../ipc/host-api-relay'
import type { Services } from '../services'
import { startHostApiServer } from './server'

const home = mkdtempSync(join(tmpdir(), 'host-api-'))
const eventBus = new HostEventBus()
let server: Server
let port: number

beforeAll(async () => {
  // Set before the server is made, so that folders looked up from then on lie in the temporary
  // one, whichever of the variables the platform uses.
  Object.assign(process.env, { HOME: home, XDG_CONFIG_HOME: home, APPDATA: home })
  // Holds just the services that these tests reach; the casts hide the rest from the type checker.
  // A test of another route may need more here.
  const context = {
    eventBus,
    gatewayManager: new GatewayManager([]),
    settingsChanges: createSettingsChanges([]),
    providerService: {
      // The two stubs decide results further down: no default account leads to `noChange: true`,
      // and the rejection to `Error: no store`.
      getDefaultAccountId: () => undefined,
      validateKey: () => Promise.reject(new Error('no store')),
    } as Partial<Services['providerService']>,
  } as Services
  // Port 0 lets the system choose a free port, whose number can be read only once the server
  // listens.
  server = startHostApiServer(context, 0)
  await new Promise(resolve => server.once('listening', resolve))
  port = (server.address() as AddressInfo).port
})
afterAll(() => {
  // Comes first because an open event stream is a connection that `server.close` would wait for.
  eventBus.closeAll()
  server.close()
  rmSync(home, { recursive: true })
})

/** Calls the server on a connection of its own. `fetch` wouldn't let the test choose the Host header. */
async function call(method: string, path: string, headers: Record<string, string>) {
  return await new Promise<{ status?: number; cors: boolean; body: string }>((resolve, reject) => {
    httpRequest({ port, host: '127.0.0.1', method, path, headers, agent: false }, async response => {
      // Without this header a browser keeps the reply from a page of another origin, so the tests
      // check it beside the status.
      const cors = 'access-control-allow-origin' in response.headers
      resolve({ status: response.statusCode, cors, body: await text(response) })
    })
      .on('error', reject)
      .end()
  })
}

// The second name would pass a check that compares only the beginning. The last case sends the
// text `null`, as browsers do for a sandboxed frame, and it must count as a foreign origin, not as
// a missing one.
test.each([
  ['a site that points its name at this machine', 'GET', { Host: 'evil.example:13210' }],
  ['a name that only begins like ours', 'GET', { Host: '127.0.0.1.evil.example' }],
  ['a foreign page', 'POST', { Origin: 'https://evil.example' }],
  ['a foreign page that asks first', 'OPTIONS', { Origin: 'https://evil.example' }],
  ['a sandboxed frame', 'GET', { Origin: 'null' }],
])('%s gets nothing', async (_who, method, headers) => {
  const { status, cors, body } = await call(method, '/api/events', headers as Record<string, string>)
  expect({ status, cors }).toEqual({ status: 403, cors: false })
  expect(JSON.parse(body)).toMatchObject({ success: false })
})

test.skipIf(process.platform !== 'linux')('another user of this computer gets nothing', async () => {
  // Server and test share one process, so changing its user id makes the test's own connection
  // look like that of somebody else.
  const me = vi.spyOn(process, 'getuid').mockReturnValue(-2)
  const { status, cors } = await call('POST', '/api/chat/send-with-media', {})
  expect({ status, cors }).toEqual({ status: 403, cors: false })
  // The application's own calls carry a secret, by which the server knows them.
  const path = '/api/logs/dir'
  expect(await relay({ path }, port)).toMatchObject({ ok: true, data: { status: 200 } })
  me.mockRestore()
  // The same path works for a plain call once the real id is back, so the refusal above was due to
  // the user.
  expect(await call('GET', path, {})).toMatchObject({ status: 200 })
})

test('a preflight request without a foreign origin is granted', async () => {
  expect(await call('OPTIONS', '/anything', {})).toEqual({ status: 204, cors: true, body: '' })
})

test('an event stream begins with the gateway status and carries every event in order', async () => {
  // `fetch` returns as soon as the headers are there, so the events below are emitted while the
  // stream is open.
  const stream = await fetch(`http://127.0.0.1:${port}/api/events?x`)
  eventBus.emit('oauth:start', { provider: 'a' })
  eventBus.emit('channel:whatsapp-error', 'no phone')
  // Ends the stream; otherwise `stream.text()` would wait for ever.
  eventBus.closeAll()
  // A blank line closes each frame, the last one too, which is why the list ends with an empty
  // text.
  const frames = (await stream.text()).split('\n\n')
  expect(frames).toEqual([
    ': connected',
    expect.stringMatching(/^event: gateway:status\ndata: {"state":"stopped"/),
    'event: oauth:start\ndata: {"provider":"a"}',
    'event: channel:whatsapp-error\ndata: "no phone"',
    '',
  ])
})

test('a page reaches the API through the relay; a missing route is an answer, not a failure', async () => {
  // The outer `ok` says that the relay got an answer, the inner one whether its status was a
  // success. The error names `PUT` although `put` was sent, so the method is turned into capitals
  // on the way.
  expect(await relay({ path: '/api/nothing', method: 'put', body: { value: true } }, port)).toEqual({
    ok: true,
    data: { status: 404, ok: false, json: { success: false, error: 'No route for PUT /api/nothing' } },
  })
  expect(await relay({ path: '/x', method: 'OPTIONS' }, port)).toEqual({
    ok: true,
    data: { status: 204, ok: true },
  })
})

test.each(['POST', 'PUT', 'PATCH', 'DELETE'])(
  'a %s brings its body through the relay whole',
  async method => {
    // Sends back what it receives, in place of the API, so the answer shows the body as it
    // arrived.
    const echo = createServer(async (request, response) => response.end(await text(request)))
    await new Promise<void>(resolve => echo.listen(0, '127.0.0.1', resolve))
    const { port: echoPort } = echo.address() as AddressInfo
    // The long text has 200,000 characters but 600,000 bytes in UTF-8. A length counted in
    // characters would cut it short, and characters split between two chunks have to be joined
    // again.
    for (const body of ['', '会议'.repeat(100_000)]) {
      const answer = await relay({ path: '/', method, body }, echoPort)
      expect(answer).toEqual({ ok: true, data: { status: 200, ok: true, text: body } })
    }
    echo.close()
  },
)

test('the relay calls nothing but the API', async () => {
  // Put directly behind host and port, the `@` would turn them into a user name and password, and
  // `evil.example` into the host that is called.
  expect(await relay({ path: '@evil.example/' }, port)).toEqual({
    ok: false,
    error: { message: 'Invalid host API path: @evil.example/' },
  })
})

const api = async (method: string, path: string, body?: unknown) =>
  await relay({ method, path: `/api/${path}`, body }, port)
const answered = (status: number, json: unknown) => ({
  ok: true,
  data: { status, ok: status < 300, json },
})

test('the sign-in is kept encrypted until it is cleared', async () => {
  const nobody = answered(200, { token: null, user: null })
  const user = { name: '小明' }
  expect(await api('GET', 'auth/session')).toEqual(nobody)
  // The spaces around the token are there to be trimmed: the next line expects it without them.
  await api('PUT', 'auth/session', { token: ' secret-token ', user })
  expect(await api('GET', 'auth/session')).toEqual(answered(200, { token: 'secret-token', user }))
  // Looks for a part of the token, which a file in plain text would contain.
  expect(readFileSync(join(app.getPath('userData'), 'auth-session.json'), 'utf8')).not.toContain('secret')
  // A token that is no text ends the sign-in: the stored one is dropped, not kept.
  await api('PUT', 'auth/session', { token: 5 })
  expect(await api('GET', 'auth/session')).toEqual(nobody)
})

test.each([
  ['GET', 'auth/session'],
  ['PUT', 'auth/session'],
  ['DELETE', 'auth/session'],
  ['OPTIONS', 'auth/session'],
  ['GET', 'settings'],
  ['GET', 'settings/gatewayToken'],
  ['POST', 'settings/reset'],
])('no other program may %s %s, and no page directly', async (method, path) => {
  // Neither caller comes through the relay. Even the origin of the application's own pages isn't
  // enough for these paths, and `OPTIONS`, which gets 204 elsewhere, is refused as well.
  for (const headers of [{} as {}, { Origin: 'http://volmerin-app.localhost' }]) {
    expect(await call(method, `/api/${path}`, headers)).toMatchObject({ status: 403, cors: false })
  }
})

test('a language picked by hand is marked, and the system’s can have it back', async () => {
  // Sends the language alone; the server adds the mark `languageManuallySet` by itself.
  await api('PUT', 'settings/language', { value: 'ja' })
  const settings = { language: 'ja', languageManuallySet: true }
  expect(await api('GET', 'settings')).toMatchObject({ data: { json: settings } })
  expect(await api('POST', 'settings/language/reset')).toMatchObject({
    data: { json: { success: true, languageManuallySet: false } },
  })
})

test.each([
  ['settings', 'theme'],
  ['settings', ['dark']],
  ['settings', { theme: 'dark', skippedVersions: '1.0' }],
  ['settings/theme', {}],
  ['settings/language', { value: 5 }],
])('PUT %s refuses %j and writes nothing', async (path, body) => {
  // Comparing all settings before and after also covers the record with one good and one bad
  // field, of which no part may be stored.
  const before = await api('GET', 'settings')
  expect(await api('PUT', path, body)).toMatchObject({ data: { status: 500, json: { success: false } } })
  expect(await api('GET', 'settings')).toEqual(before)
})

const NO_ROUTE = { success: false, error: expect.stringContaining('No route for') }
// The rows run in order, and the second reads what the first has stored. `%zz` is no valid escape,
// so plain `decodeURIComponent` would throw and give status 500. The doubled and trailing slashes
// in `agents//main/` do no harm, but `main/channels` must not be taken for the id of an agent.
test.each<[string, string, object | undefined, number, object]>([
  ['PUT', 'settings/a%2Fb%zz', { value: 1 }, 200, { success: true }],
  ['GET', 'settings/a%2Fb%zz', undefined, 200, { value: 1 }],
  ['PUT', 'provider-accounts/default', {}, 200, { success: true, noChange: true }],
  ['POST', 'providers/validate', {}, 500, { success: false, error: 'Error: no store', valid: false }],
  ['PUT', 'agents//main/', { name: 'Mia' }, 200, { agents: [{ name: 'Mia' }] }],
  ['PUT', 'agents/main/channels', { name: 'Mia' }, 404, NO_ROUTE],
  ['PUT', 'agents/main/accounts/telegram', {}, 404, NO_ROUTE],
  ['DELETE', 'agents/main/channels/telegram/default', undefined, 404, NO_ROUTE],
])('%s %s with %j answers %i', async (method, path, body, status, json) =>
  expect(await api(method, path, body)).toMatchObject({ ok: true, data: { status, json } }),
)

/*
 * Runs the real login manager, pairing loop and QR renderer against a fake WhatsApp client, with
 * real files below a home folder made for tests. A test starts a pairing, lets numbered fake
 * connections emit updates, and then compares the recorded events and the folders on disk. One
 * list takes both the manager's events and the calls that connect an account, so it also proves
 * their order.
 */
import { EventEmitter } from 'node:events'
import { existsSync, readdirSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { setQuitting } from '../core/quitting'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { clearChannelBinding } from './agents'
import { connectPairedPhone } from './channels'
import { WhatsAppLoginManager } from './whatsapp-login'
import type { ConnectionUpdate, WhatsAppClient } from './whatsapp-runtime'

const home = useRuntimeHome()
/**
 * An open connection that reports no credentials counts as paired after 30 ms; once credentials
 * follow the opening, 1 ms is enough.
 */
const waits = {
  forVersionMs: 50,
  beforeReconnectMs: 1,
  afterFailedConnectMs: 1,
  forCredentialsMs: 30,
  afterCredentialsMs: 1,
  afterClosingMs: 1,
}

const gateway = {
  getStatus: () => ({ state: 'stopped', port: 1 }) as const,
  debouncedReload: vi.fn<() => void>(),
  debouncedRestart: vi.fn<() => void>(),
}

/** WhatsApp, played by the test. */
function createWhatsApp(changes: Partial<WhatsAppClient> = {}, isDark = () => true) {
  // Kept in the order of making, so connection 3 is at index 2. Retries add to it and nothing is
  // removed.
  const sockets: { ev: EventEmitter; isOpen: boolean; end: () => void }[] = []
  const creds: { me?: string } = {}
  const client: WhatsAppClient = {
    makeWASocket() {
      // Throws once the socket is marked as closed. The pairing must catch this, since it doesn't
      // await the call and the rejection would go unhandled.
      const end = () => {
        socket.isOpen = false
        throw new Error('It has ended already')
      }
      const socket = { ev: new EventEmitter(), isOpen: true, end }
      sockets.push(socket)
      return socket
    },
    useMultiFileAuthState: async folder => ({
      state: { creds },
      saveCreds: () => writeFile(join(folder, 'creds.json'), '{}'),
    }),
    fetchLatestWaWebVersion: async () => ({ version: 1 }),
    DisconnectReason: { loggedOut: 401 },
    ...changes,
  }
  const createQrMatrix = () => ({ getModuleCount: () => 21, isDark })
  const events: string[] = []
  // The credentials must be in their place by now; a failed check rejects and comes out as an
  // error event. The entry is recorded after connecting, so a failure leaves none.
  const connect = async (accountId: string, isNew: boolean) => {
    expect(existsSync(home.at('.openclaw/credentials/whatsapp', accountId))).toBe(true)
    await connectPairedPhone(gateway, accountId, isNew)
    events.push(`connect ${accountId}`)
  }
  const manager = new WhatsAppLoginManager(connect, () => ({ client, createQrMatrix }), waits)
  manager.on('qr', ({ raw }) => events.push(`qr ${raw}`))
  manager.on('scanned', ({ accountId }) => events.push(`scanned ${accountId}`))
  manager.on('success', ({ accountId }) => events.push(`success ${accountId}`))
  manager.on('error', message => events.push(message))
  /** Emits an update on the connection of that number, as soon as it has been made. */
  const say = async (number: number, update: ConnectionUpdate) => {
    // The listeners are attached in the same turn in which the socket is pushed, so a socket that
    // is visible here already hears updates.
    await vi.waitFor(() => expect(sockets).toHaveLength(number))
    sockets[number - 1]?.ev.emit('connection.update', update)
  }
  /** The phone scans the code that is shown on the connection of that number. */
  const scan = (number: number) => {
    // The listener runs within emit, so it sees `me` in time. Left in place, `me` would make the
    // next update of another connection count as a scan, since all share these creds.
    creds.me = 'phone'
    sockets[number - 1]?.ev.emit('creds.update')
    delete creds.me
  }
  return { manager, events, sockets, say, scan }
}

const close = (statusCode: number): ConnectionUpdate => ({
  connection: 'close',
  lastDisconnect: { error: Object.assign(new Error(), { output: { statusCode } }) },
})
const open: ConnectionUpdate = { connection: 'open' }
const credentials = (accountId: string) => home.at(`.openclaw/credentials/whatsapp/${accountId}/creds.json`)
const leftovers = () => readdirSync(home.at('.openclaw/.staging'))

// Retries count from 0: the sixth close finds 5 and gives up, the third logout finds 2. In the
// last case the third 401 would find 2 as well, but its connection had been open, so the count
// returns to 0 and a fourth connection follows.
test.each<[string, ConnectionUpdate[], end: string]>([
  ['drops the connection', Array(6).fill(close(500)), 'Connection failed after multiple retries'],
  ['wants nothing of the phone', Array(3).fill(close(401)), 'Logged out'],
  ['needs a new connection after the scan', [close(515), open], 'success default'],
  ['lets the phone in and drops it', [close(401), close(401), open, close(401), open], 'success default'],
])('WhatsApp %s', async (_, updates, end) => {
  // The name lacks this process's own prefix, so the sweep before a pairing deletes the folder.
  home.write('.openclaw/.staging/pairing-1-x/default/creds.json', 'of a process that was killed')
  const { manager, events, sockets, say } = createWhatsApp()
  await manager.start()
  let connections = 1
  for (const update of updates) {
    await say(connections, update)
    if (update !== open) connections++
  }
  await vi.waitFor(() => expect(events.at(-1)).toBe(end))
  expect(events.slice(0, -1)).toEqual(end.startsWith('success') ? ['scanned default', 'connect default'] : [])
  expect(sockets.some(({ isOpen }) => isOpen)).toBe(false)
  expect(leftovers()).toEqual([])
  expect(existsSync(home.at('.openclaw/credentials/whatsapp/default'))).toBe(end.startsWith('success'))
})

test('a pairing that is cancelled or replaced connects to nobody and says nothing', async () => {
  let answer: (version: { version: number }) => void = () => undefined
  const fetchLatestWaWebVersion = vi
    .fn<WhatsAppClient['fetchLatestWaWebVersion']>()
    .mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
    .mockResolvedValue({ version: 1 })
  const { manager, events, sockets, say } = createWhatsApp({ fetchLatestWaWebVersion })
  await expect(manager.start('../x')).rejects.toThrow('../x')
  await manager.start('cancelled')
  // The cancellation has to hit a pairing that waits for the version. It then ends without a
  // socket, which is why the next pairing gets connection 1.
  await vi.waitFor(() => expect(fetchLatestWaWebVersion).toHaveBeenCalled())
  manager.stop()
  answer({ version: 1 })
  await manager.start('replaced')
  await say(1, { qr: 'a' })
  await manager.start('sales')
  await say(2, { qr: 'b' })
  // This socket's attempt is over. If it still listened, the late opening would report a scan.
  for (const late of [{ qr: 'late' }, open]) sockets[0]?.ev.emit('connection.update', late)
  await manager.start('sales')
  sockets[1]?.ev.emit('connection.update', open)
  // Credentials after the opening replace the 30 ms timer by one of 1 ms. Their file is awaited
  // before the folder is moved.
  sockets[1]?.ev.emit('creds.update')
  await vi.waitFor(() => expect(events.at(-1)).toBe('success sales'))
  expect(events).toEqual(['qr a', 'qr b', 'qr b', 'scanned sales', 'connect sales', 'success sales'])
  expect(readdirSync(home.at('.openclaw/credentials/whatsapp'))).toEqual(['sales'])
  expect(existsSync(credentials('sales'))).toBe(true)
  expect(sockets.map(({ isOpen }) => isOpen)).toEqual([false, false])
})

test('a phone whose credentials can’t be kept isn’t paired', async () => {
  const useMultiFileAuthState = async () => ({
    state: { creds: {} },
    saveCreds: () => Promise.reject(new Error('No space left on device')),
  })
  const { manager, events, sockets, say } = createWhatsApp({ useMultiFileAuthState })
  await manager.start()
  await say(1, open)
  // The failed save settles the attempt before the 1 ms timer can report it as paired.
  sockets[0]?.ev.emit('creds.update')
  await vi.waitFor(() => expect(events).toEqual(['scanned default', 'No space left on device']))
  expect(sockets).toHaveLength(1)
})

test('what stands in the way is told before a phone is paired', async () => {
  const nameless = createWhatsApp()
  // Passes the check of the id but is too long for a file name. The pairing runs unawaited, so
  // start resolves and the failure comes as an event.
  await nameless.manager.start('x'.repeat(300))
  await vi.waitFor(() => expect(nameless.events).toEqual([expect.stringContaining('name too long')]))
  expect(nameless.sockets).toEqual([])

  // The error arises while the picture is drawn, inside the client's event, and becomes a failed
  // attempt. After the sixth, this error is reported in place of the general message.
  const codeless = createWhatsApp({}, () => {
    throw new Error('The code is too long')
  })
  await codeless.manager.start()
  for (let attempt = 1; attempt <= 6; attempt++) await codeless.say(attempt, { qr: 'a' })
  await vi.waitFor(() => expect(codeless.events).toEqual(['The code is too long']))
})

test('a scanned phone stays paired, whatever is cancelled, begun or lost meanwhile', async () => {
  const { manager, events, sockets, say, scan } = createWhatsApp()
  await manager.start('sales')
  await say(1, { qr: 'a' })
  scan(1)
  // The scan has moved the pairing out of stop's reach, so starting sales again merely repeats the
  // scanned event.
  manager.stop()
  await manager.start('sales')
  await manager.start('support')
  await say(2, { qr: 'b' })
  expect(events).toEqual(['qr a', 'scanned sales', 'scanned sales', 'qr b'])
  // WhatsApp can't be reached any more.
  sockets[0]?.ev.emit('connection.update', close(500))
  // With the close of connection 1 these make six failures for sales; connection 2 belongs to
  // support. After the sixth, a scanned phone is passed on as paired.
  for (const connection of [3, 4, 5, 6, 7]) await say(connection, close(500))
  await vi.waitFor(() => expect(events.slice(4)).toEqual(['connect sales', 'success sales']))
  manager.stop()
})

test('a code stays in view when the pairing of another account fails', async () => {
  const { manager, events, sockets, say, scan } = createWhatsApp()
  await manager.start('sales')
  await say(1, { qr: 'a' })
  scan(1)
  await manager.start('support')
  await say(2, { qr: 'b' })
  // Connections 1, 3 and 4 belong to sales. Its third logout is final despite the scan, because
  // logouts are judged before scanned phones are let through.
  sockets[0]?.ev.emit('connection.update', close(401))
  for (const connection of [3, 4]) await say(connection, close(401))
  await vi.waitFor(() => expect(events.slice(3)).toEqual(['Logged out', 'qr b']))
  manager.stop()
})

test('a phone that is paired again isn’t given back to the agent that the user has taken from it', async () => {
  home.store({ agents: { list: [{ id: 'main' }, { id: 'sales' }] } })
  const pair = async () => {
    const { manager, events, say } = createWhatsApp()
    await manager.start('sales')
    await say(1, open)
    await vi.waitFor(() => expect(events.at(-1)).toBe('success sales'))
  }
  await pair()
  expect(home.stored('bindings')).toMatchObject([{ agentId: 'sales' }])
  await clearChannelBinding('whatsapp', 'sales')
  // The folder from the first run makes this an old account, so no binding is written again.
  await pair()
  expect(home.stored()).not.toHaveProperty('bindings')
})

test('a new phone that can’t be connected leaves nothing behind, and belongs to its agent after a second attempt', async () => {
  home.write('.openclaw/openclaw.json', '{ "agents": ')
  const first = createWhatsApp()
  await first.manager.start('sales')
  await first.say(1, open)
  await vi.waitFor(() => expect(first.events.at(-1)).toContain('holds no valid JSON'))
  expect(readdirSync(home.at('.openclaw/credentials/whatsapp'))).toEqual([])

  home.store({ agents: { list: [{ id: 'main' }, { id: 'sales' }] } })
  // The application has been started again meanwhile.
  const second = createWhatsApp()
  await second.manager.start('sales')
  await second.say(1, open)
  await vi.waitFor(() => expect(second.events.at(-1)).toBe('success sales'))
  expect(home.stored('bindings')).toMatchObject([{ agentId: 'sales' }])

  // The same failure, but the account had a folder before: only a new account's credentials are
  // removed.
  home.write('.openclaw/openclaw.json', '{ "agents": ')
  await second.manager.start('sales')
  await second.say(2, open)
  await vi.waitFor(() => expect(second.events.at(-1)).toContain('holds no valid JSON'))
  expect(readdirSync(home.at('.openclaw/credentials/whatsapp'))).toEqual(['sales'])
})

// The last test of this file, since a quit can't be taken back.
test('the credentials of a scanned phone are in their place before the application has quit', async () => {
  // Has to vanish: quitting empties the place before it copies, so old and new credentials don't
  // mix.
  home.write('.openclaw/credentials/whatsapp/default/former.json', {})
  const { manager, sockets, say, scan } = createWhatsApp()
  await manager.start()
  await say(1, { qr: 'a' })
  scan(1)
  // Quitting copies what the staging folder holds at that moment, so the file must have been
  // written first.
  await vi.waitFor(() =>
    expect(readdirSync(join(home.at('.openclaw/.staging'), leftovers()[0] ?? '', 'default'))).toEqual([
      'creds.json',
    ]),
  )
  setQuitting()
  // Checked without waiting, because the copy runs synchronously within the abort; the staging
  // folder is deleted later.
  expect(readdirSync(home.at('.openclaw/credentials/whatsapp/default'))).toEqual(['creds.json'])
  await vi.waitFor(() => expect(leftovers()).toEqual([]))
  expect(sockets[0]?.isOpen).toBe(false)
})

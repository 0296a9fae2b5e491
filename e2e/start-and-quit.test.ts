import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, readdirSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { dirname, join, resolve } from 'node:path'
import { expect, test, type Application } from './application'
import { callHostApi } from './host-api'
import { startMeeting } from './people'

const mainWindow = async (application: Application) => (await application.state()).windows[0]

test('the window hides when it is closed, comes back from the tray, and the tray quits in order', async ({
  application,
}) => {
  // Zoë's system has no locale that can spell her name.
  Object.assign(application.env, { XDG_CONFIG_HOME: join(application.home, 'Zoë'), LC_ALL: 'C' })
  const page = await application.start()
  await expect.poll(() => page.evaluate(() => window.bridge.ipc.invoke('app:name'))).toBe('Kelvane')
  expect(await mainWindow(application)).toMatchObject({
    bounds: { width: 1280, height: 800 },
    visible: true,
    maximized: false,
  })

  await application.command('closeWindow', 1)
  expect(await mainWindow(application)).toMatchObject({ visible: false })
  await application.command('clickTray')
  expect(await mainWindow(application)).toMatchObject({ visible: true, focused: true })

  // The process may be gone before it has answered.
  await application.command('clickTrayItem', 'Quit Kelvane').catch(() => undefined)
  expect(await application.ended()).toBe(0)
  const steps = application.crashLog().trim().split('\n')
  expect(steps.slice(-4).map(line => line.slice(line.indexOf(' ') + 1))).toEqual([
    'app before-quit',
    'app will-quit',
    'app quit: exitCode=0',
    'process exit: code=0',
  ])
})

test('the application ends in order when its parent process is gone, together with the terminal', async ({
  application,
}) => {
  const { process } = application.spawn()
  await expect.poll(() => mainWindow(application)).toMatchObject({ visible: true })
  process.stdout?.destroy()
  process.stderr?.destroy()
  process.disconnect()
  expect(await application.ended()).toBe(0)
  expect(application.crashLog()).not.toContain('uncaughtException')
})

test('the application ends when its parent process is gone before it has begun', async ({ application }) => {
  application.spawn().process.disconnect()
  expect(await application.ended()).toBe(0)
})

test('a second start brings the first window forward and ends', async ({ application }) => {
  await application.start()
  await application.command('closeWindow', 1)
  const second = application.spawn().process
  const code = await new Promise(resolve => second.once('exit', resolve))
  expect(code).toBe(0)
  await expect.poll(() => mainWindow(application)).toMatchObject({ visible: true, focused: true })
})

test('a pipe in the place of a file holds nothing up, be it another user’s or one of a password manager', async ({
  application,
}) => {
  const paths = [
    'tmp/ternwick-gpu-fallback.json',
    'tmp/ternwick-main-crash.log',
    '.config/autostart/volmerin.desktop',
    '.openclaw/agents/main/sessions/talk.jsonl',
    '.openclaw/cron/runs/job.jsonl',
    '.openclaw/skills/parcels/SKILL.md',
  ].map(path => join(application.home, path))
  for (const path of paths) mkdirSync(dirname(path), { recursive: true })
  execFileSync('mkfifo', paths)
  await application.start()
  expect(await callHostApi('GET', 'usage/recent-token-history')).toEqual([])
  const sessionKey = 'agent:main:cron:job'
  expect(await callHostApi('GET', `cron/session-history?sessionKey=${sessionKey}`)).toHaveProperty('messages')
  expect(await callHostApi('POST', 'clawhub/open-readme', { slug: 'routes' })).toMatchObject({
    error: expect.stringContaining('not found'),
  })
  expect(await application.quit()).toBe(0)
})

test('settings that can’t be read give way to the defaults, and are never written over', async ({
  application,
}) => {
  const file = join(application.home, 'config/Kelvane/settings.json')
  const startAtLogin = join(application.home, '.config/autostart/volmerin.desktop')
  for (const path of [file, startAtLogin]) mkdirSync(dirname(path), { recursive: true })
  writeFileSync(startAtLogin, '')
  execFileSync('mkfifo', [file])
  await application.start()
  expect(application.output).toContain('Your settings can’t be read.')
  expect(await callHostApi('PUT', 'settings/theme', { value: 'dark' })).toMatchObject({
    error: expect.stringContaining(`${file} can't be read`),
  })
  expect(statSync(file).isFIFO()).toBe(true)
  expect(existsSync(startAtLogin)).toBe(true)
})

/** Runs `npm start` in a copy of the project, with a small program in the place of Electron. */
function startWith(program: string, { home, env }: Application) {
  const link = (folder: string, except: string[]) => {
    mkdirSync(join(home, folder), { recursive: true })
    for (const name of readdirSync(folder))
      if (!except.includes(name)) symlinkSync(resolve(folder, name), join(home, folder, name))
  }
  link('.', ['node_modules', 'dist-electron'])
  link('node_modules', ['electron'])
  cpSync('dist-electron', join(home, 'dist-electron'), { recursive: true })
  const electron = join(home, 'node_modules/electron')
  mkdirSync(join(electron, 'dist'), { recursive: true })
  writeFileSync(join(electron, 'path.txt'), 'electron')
  writeFileSync(join(electron, 'dist/electron'), `#!${process.execPath}\n${program}`, { mode: 0o755 })

  const args = ['--preserve-symlinks-main', 'scripts/run.mjs', 'start']
  // As in the build for the tests, which is used again.
  const asBuilt = { KELVANE_RUNTIME_PROVISIONING: '', TERNWICK_REPO_ROOT: '' }
  const start = spawn(process.execPath, args, {
    cwd: home,
    env: { ...process.env, ...env, ...asBuilt },
    detached: true, // as a terminal starts it, in a group of its own
  })
  let output = ''
  for (const stream of [start.stdout, start.stderr]) stream.on('data', (part: Buffer) => (output += part))
  return { start, ended: once(start, 'exit'), output: () => output }
}

test('whoever stops npm start before Electron’s first window has stopped it', async ({ application }) => {
  // Loads its modules as Electron does, but late.
  const program = `
    const Module = require('node:module')
    const { _load: load } = Module
    const quit = () => setTimeout(() => process.exit(console.log('last words') ?? 1), 500)
    Module._load = (name, ...rest) =>
      name === 'electron' ? { app: { once: () => undefined, quit } } : load(name, ...rest)
    process.type = 'browser'
    const { argv } = process
    setTimeout(() => argv.forEach((arg, index) => arg === '--require' && require(argv[index + 1])), 500)
    console.log(process.send ? 'Each page would take this channel for its own.' : 'begun')`
  const { start, ended, output } = startWith(program, application)
  await expect.poll(output).toContain('begun')
  // A closed terminal tells all that it has started, and tells them twice.
  for (let count = 0; count < 2; count++) process.kill(-(start.pid ?? 0), 'SIGHUP')
  expect(await ended).toEqual([0, null])
  expect(output()).toMatch(/last words\n$/)
})

test('where Electron doesn’t work, npm start takes our own shell and ends after it', async ({
  application,
}) => {
  const { start, ended, output } = startWith('process.exit(1)', application)
  await expect.poll(() => application.crashLog()).toContain('host api module loaded')
  expect(output()).toContain('Electron has shown no window')
  start.kill('SIGTERM')
  expect(await ended).toEqual([0, null])
  expect(application.crashLog()).toMatch(/process exit: code=0\n$/)
})

test('without its port the application says so and ends', async ({ application }) => {
  const stranger = createServer().listen(13210, '127.0.0.1')
  try {
    application.spawn()
    expect(await application.ended()).toBe(1)
    expect(application.output).toContain('local service could not start (127.0.0.1:13210)')
    expect(application.crashLog()).toContain('hostApiServer error: Error: listen EADDRINUSE')
  } finally {
    stranger.close()
  }
})

test('nothing takes the place of the page: no key and no link', async ({ application, cloud }) => {
  const page = await application.start()
  const address = page.url()
  await page.evaluate(() => {
    document.title = 'the same page'
  })
  for (const key of ['F5', 'Control+r', 'Control+w']) await page.keyboard.press(key)
  const isHeldBack = await page.evaluate(() => {
    const ctrl = { ctrlKey: true, bubbles: true, cancelable: true }
    const events = {
      menu: new MouseEvent('contextmenu', ctrl),
      zoom: new WheelEvent('wheel', ctrl),
      search: new KeyboardEvent('keydown', { ...ctrl, key: 'f' }),
      copy: new KeyboardEvent('keydown', { ...ctrl, key: 'c' }),
    }
    return Object.entries(events).map(([name, event]) => [name, !document.body.dispatchEvent(event)])
  })
  expect(Object.fromEntries(isHeldBack)).toEqual({ menu: true, zoom: true, search: true, copy: false })
  await page.evaluate(() => {
    location.href = 'https://kelvane.test/followed'
  })
  const opened = `${cloud.url}/opened`
  // The first one is an address of the application's own.
  for (const wanted of [address, opened]) await page.evaluate(address => void open(address), wanted)

  await expect
    .poll(async () => (await application.state()).openedOutside)
    .toEqual(['https://kelvane.test/followed', opened])
  expect(page.url()).toBe(address)
  expect(await page.title()).toBe('the same page')
  // Only the user's browser fetches the address.
  expect(cloud.control.requests).not.toContain('GET /opened')
})

for (const [when, begin] of [
  ['at the start', (application: Application) => application.start()],
  ['during a meeting', startMeeting],
] as const)
  test(`the application says so and ends when its browser dies ${when}`, async ({ application, cloud }) => {
    const page = await begin(application, cloud)
    const browser = await page.context().browser()?.newBrowserCDPSession()
    browser?.send('Browser.crash').catch(() => undefined) // nobody is left to answer
    expect(await application.ended()).toBe(1)
    expect(application.output).toContain('Chromium has ended')
  })

test('a page whose process died is back at once and knows that it is offline', async ({
  application,
  cloud,
}) => {
  cloud.control.online = false
  const page = await application.start()
  const toldOnline = () =>
    new Promise<boolean>(resolve => void window.bridge.ipc.on('network-status', resolve))
  expect(await page.evaluate(toldOnline)).toBe(false)

  const revived = await application.crash(page)
  expect(await revived.evaluate(toldOnline)).toBe(false)
})

import { app, utilityProcess } from 'electron'
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { ensureGatewayFetchPreload } from './fetch-preload'

const folder = mkdtempSync(join(tmpdir(), 'preload-'))
afterAll(() => rmSync(folder, { recursive: true }))
const preload = ensureGatewayFetchPreload(folder)

/** Runs a module in a process that has loaded the script after `before`; answers what it prints. */
function run(before: string, code: string): unknown {
  const [first, main] = [join(folder, 'first.cjs'), join(folder, 'main.mjs')]
  writeFileSync(first, before)
  writeFileSync(main, code)
  const { stdout, stderr } = spawnSync(process.execPath, ['-r', first, '-r', preload, main], {
    encoding: 'utf8',
  })
  expect(stderr).toBe('')
  return JSON.parse(stdout)
}

test('the script starts the gateway, and is loaded first by the programs that the gateway starts', () => {
  const entry = join(folder, 'gate way.mjs')
  writeFileSync(
    entry,
    `import { spawnSync } from 'node:child_process'
    const child = 'console.log(globalThis.__pendrixFetchPatched, process.argv.length)'
    const { stdout } = spawnSync(process.execPath, ['-e', child], { encoding: 'utf8' })
    console.log(JSON.stringify([process.argv.slice(1), globalThis.__pendrixFetchPatched, stdout]))`,
  )
  const start = (...args: string[]) => spawnSync(process.execPath, [preload, ...args], { encoding: 'utf8' })
  const { stdout } = start(entry, 'gateway', '--port')
  expect(JSON.parse(stdout)).toEqual([[entry, 'gateway', '--port'], true, 'true 1\n'])
  expect(start(join(folder, 'gone.mjs'))).toMatchObject({
    status: 1,
    stderr: expect.stringContaining('ERR_MODULE_NOT_FOUND'),
  })
})

test.each([
  ["process.on('SIGTERM', () => setTimeout(() => process.exit(7), 100))", 7],
  ['', 0],
])('a message asks the gateway to end, as a signal would: %s', async (code, exitCode) => {
  const entry = join(folder, 'ending.mjs')
  writeFileSync(entry, `${code}\nprocess.parentPort.postMessage('ready')`)
  await app.whenReady()
  const gateway = utilityProcess.fork(preload, [entry])
  await once(gateway, 'message')
  gateway.postMessage('end')
  expect(await once(gateway, 'exit')).toEqual([exitCode])
})

const recordFetch = `globalThis.fetch = (input, options) => {
  const headers = options?.headers
  return headers instanceof Headers ? Object.fromEntries(headers) : headers ?? null
}`

test('requests to OpenRouter say who sends them and keep everything else', () => {
  const ours = { 'http-referer': 'https://kelvane.example', 'x-title': 'Kelvane' }
  const answers = run(
    recordFetch,
    `const address = 'https://openrouter.ai/api/v1/chat'
    console.log(JSON.stringify([
      fetch(address),
      fetch(address, { headers: { authorization: 'Bearer 1', 'X-Title': 'Other', 'http-referer': 'x' } }),
      fetch(address, { headers: [['authorization', 'Bearer 2']] }),
      fetch(new Request(address, { headers: { authorization: 'Bearer 3' } })),
      fetch(new URL(address)),
      fetch('https://example.org/?to=openrouter.ai', { headers: { a: '1' } }),
      fetch('https://notopenrouter.ai'),
      fetch('/relative'),
    ]))`,
  )
  expect(answers).toEqual([
    ours,
    { authorization: 'Bearer 1', ...ours },
    { authorization: 'Bearer 2', ...ours },
    { authorization: 'Bearer 3', ...ours },
    ours,
    { a: '1' },
    null,
    null,
  ])
})

const asWindows = `
Object.defineProperty(process, 'platform', { value: 'win32' })
const childProcess = require('node:child_process')
const { promisify } = require('node:util')
globalThis.calls = []
for (const name of ['spawn', 'exec', 'execFile', 'fork', 'spawnSync', 'execSync', 'execFileSync']) {
  const record = (...args) => calls.push(args.map(arg => typeof arg === 'function' ? 'callback' : arg))
  childProcess[name] = record
  if (name === 'exec' || name === 'execFile') record[promisify.custom] = (...args) => record('promised', ...args)
}`

test('on Windows no program that the runtime starts opens a window', () => {
  const hidden = { windowsHide: true }
  const calls = run(
    asWindows,
    `import { exec, execFile, execSync, spawn } from 'node:child_process'
    import { promisify } from 'node:util'
    const done = () => {}
    exec('dir', done)
    exec('dir', null, done)
    exec('dir', { cwd: 'x' }, done)
    execSync('dir')
    execFile('git', done)
    execFile('git', ['log'], done)
    execFile('git', null, undefined, done)
    spawn('git')
    spawn('git', { cwd: 'x' })
    spawn('git', ['log'], { cwd: 'x', windowsHide: false })
    promisify(exec)('dir')
    promisify(execFile)('git', ['log'])
    console.log(JSON.stringify(calls))`,
  )
  expect(calls).toEqual([
    ['dir', hidden, 'callback'],
    ['dir', hidden, 'callback'],
    ['dir', { cwd: 'x', ...hidden }, 'callback'],
    ['dir', hidden],
    ['git', hidden, 'callback'],
    ['git', ['log'], hidden, 'callback'],
    ['git', null, hidden, 'callback'],
    ['git', hidden],
    ['git', { cwd: 'x', ...hidden }],
    ['git', ['log'], { cwd: 'x', ...hidden }],
    ['promised', 'dir', hidden],
    ['promised', 'git', ['log'], hidden],
  ])
})

test('in Electron, a script that is started with our own program doesn’t open the application', () => {
  const asElectron = `Object.defineProperty(process.versions, 'electron', { value: '45' })`
  const answers = run(
    asElectron,
    `import { execSync, spawnSync } from 'node:child_process'
    const ask = (program, args, options) => spawnSync(program, args, { encoding: 'utf8', ...options }).stdout
    const script = ['-p', 'process.env.ELECTRON_RUN_AS_NODE + process.env.OWN']
    const shell = ['-c', 'echo "$ELECTRON_RUN_AS_NODE$OWN"']
    const env = { OWN: 'own' }
    process.env.OWN = 'inherited'
    console.log(JSON.stringify([
      ask(process.execPath, script, { env }),
      ask(process.execPath, script, { env: Object.create(env) }),
      ask(process.execPath, script, { env: null }),
      execSync(\`"\${process.execPath}" -p "\${script[1]}"\`, { encoding: 'utf8' }),
      ask('/bin/sh', shell, { env }),
    ]))`,
  )
  expect(answers).toEqual(['1own\n', '1own\n', '1inherited\n', '1inherited\n', 'own\n'])
})

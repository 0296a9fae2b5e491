import { once } from 'node:events'
import { mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { ForkOptions } from 'electron'
import { app, utilityProcess } from 'electron'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { isAlive } from './is-alive'

const folder = realpathSync(mkdtempSync(join(tmpdir(), 'utility-')))
afterAll(() => rmSync(folder, { recursive: true }))
beforeAll(() => app.whenReady())

let scripts = 0
function writeScript(code: string): string {
  const script = join(folder, `${++scripts}.mjs`)
  writeFileSync(script, code)
  return script
}

const run = (code: string, args: string[] = [], options: ForkOptions = {}) =>
  utilityProcess.fork(writeScript(code), args, { stdio: 'pipe', ...options })

test('a script gets its arguments, environment and folder, and has no line to its parent but the port', async () => {
  const child = run(
    `console.log(JSON.stringify([process.argv.slice(2), process.env, process.cwd(), typeof process.send]))
    console.error('a warning')
    process.exit(3)`,
    ['gateway', '--port'],
    { env: { ONLY: 'this' }, cwd: folder },
  )
  expect(child.pid).toBeUndefined()
  expect(child.kill()).toBe(false)
  let output = ''
  child.stdout?.on('data', (part: Buffer) => (output += part))
  child.stderr?.on('data', (part: Buffer) => (output += part))
  await once(child, 'spawn')
  expect(child.pid).toBeGreaterThan(0)

  expect(await once(child, 'exit')).toEqual([3])
  expect(child).toMatchObject({ pid: undefined, stdout: null, stderr: null })
  expect(child.kill()).toBe(false)
  const told = JSON.stringify([['gateway', '--port'], { ONLY: 'this' }, folder, 'undefined'])
  expect(output).toBe(`${told}\na warning\n`)
})

test.skipIf(process.platform !== 'linux')('other users don’t see the arguments', async () => {
  const child = run('setInterval(() => {}, 1000); process.parentPort.postMessage(process.argv[2])', [
    'secret',
  ])
  expect(await once(child, 'message')).toEqual(['secret'])
  expect(readFileSync(`/proc/${child.pid}/cmdline`, 'utf8')).not.toContain('secret')
  child.kill()
})

test('messages go both ways, and wait until the script listens', async () => {
  const child = run(`
    await new Promise(resolve => setTimeout(resolve, 50))
    process.parentPort.on('message', ({ data }) => process.parentPort.postMessage(data.get('question')))`)
  child.postMessage(new Map([['question', 'ready?']]))
  expect(await once(child, 'message')).toEqual(['ready?'])
  child.kill()
  await once(child, 'exit')
})

test.concurrent.each([
  ['', 15, 'goes on when its script has ended, until it is asked to end'],
  ["process.on('SIGTERM', () => process.exit(7))", 7, 'may end in order'],
  ["process.on('SIGTERM', () => {})", 9, 'is ended by force when it does not listen'],
])('a process with the script "%s" ends with %i: it %s', async (code, exitCode) => {
  const child = run(`${code}\nprocess.parentPort.postMessage('ready')`)
  await once(child, 'message')
  await setTimeout(100)
  expect(child.kill()).toBe(true)
  expect(await once(child, 'exit')).toEqual([exitCode])
})

test('a process ends with its parent, even while it computes', { timeout: 40_000 }, async () => {
  const parent = run(
    `
    const { app, utilityProcess } = await import(${JSON.stringify(join(import.meta.dirname, 'electron.ts'))})
    await app.whenReady()
    const child = utilityProcess.fork(process.argv[2])
    child.once('message', () => process.parentPort.postMessage(child.pid))`,
    [writeScript("process.parentPort.postMessage('busy'); setTimeout(() => { for (;;); }, 50)")],
  )
  const [pid] = (await once(parent, 'message')) as [number]
  await setTimeout(200)
  expect(isAlive(pid)).toBe(true)
  process.kill(parent.pid ?? 0, 'SIGKILL')
  // The system process that takes over the orphan may need a moment to notice its end.
  await expect.poll(() => isAlive(pid), { timeout: 30_000 }).toBe(false)
})

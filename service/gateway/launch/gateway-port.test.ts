import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import type { CommandRunner } from '../../core/run-command'
import { findExistingGatewayProcess, isOwnGatewayReady } from './gateway-port'
import { unloadLaunchctlGatewayService } from './launchd-service'
import { getListeningProcessIds } from './port-listeners'

const printing = (stdout: string, code = 0): CommandRunner =>
  vi.fn<CommandRunner>(async () => ({ code, stdout, stderr: '', timedOut: false }))
const nobodyListensHere = 9

const netstat = `
  Proto  Local Address     Foreign Address   State        PID
  TCP    0.0.0.0:18789     0.0.0.0:0         LISTENING    41
  TCP    [::]:18789        [::]:0            ABHÖREN      44\r
  TCP    0.0.0.0:187891    0.0.0.0:0         LISTENING    42
  TCP    127.0.0.1:18789   127.0.0.1:50000   ESTABLISHED  43
  TCP    127.0.0.1:50001   1.2.3.4:18789     TIME_WAIT    0
  TCP    127.0.0.1:18789   0.0.0.0:0         LISTENING    ${process.pid}`

test.each<[NodeJS.Platform, string, number[]]>([
  ['darwin', '12\n13\n12\n', [12, 13]],
  ['darwin', `0\n-1\nCOMMAND\n\n1.5\n${process.pid}\n`, []],
  ['win32', netstat, [41, 44]],
  ['win32', '', []],
])('%s: %j lists the processes %j', async (platform, output, pids) => {
  expect(await getListeningProcessIds(18789, printing(output), platform)).toEqual(pids)
})

test.skipIf(process.platform !== 'linux')('on Linux no program is needed to find a listener', async () => {
  const code = `require('node:net').createServer().listen(0, '127.0.0.1', function () { console.log(this.address().port) })`
  const listener = spawn(process.execPath, ['-e', code])
  const [printed] = (await once(listener.stdout, 'data')) as [Buffer]
  const port = Number(printed)
  expect(await getListeningProcessIds(port)).toEqual([listener.pid])
  listener.kill()
  await once(listener, 'exit')
  expect(await getListeningProcessIds(port)).toEqual([])
})

/** Processes that end at the first signal, or only when forced. */
function processes(...stubborn: number[]) {
  const signals: string[] = []
  const gone = new Set<number>()
  const kill = (pid: number, signal: NodeJS.Signals | 0) => {
    if (gone.has(pid)) throw new Error('ESRCH')
    if (signal === 0) return
    signals.push(`${signal} ${pid}`)
    if (signal === 'SIGKILL' || !stubborn.includes(pid)) gone.add(pid)
  }
  return { signals, kill }
}

test('a process that holds the port is ended, by force if need be; our own gateway isn’t', async () => {
  const { signals, kill } = processes(13)
  const system = { run: printing(''), kill, listeners: async () => [12, 13] }
  expect(await findExistingGatewayProcess(nobodyListensHere, 12, system)).toBe(false)
  expect(signals).toEqual([])
  expect(await findExistingGatewayProcess(nobodyListensHere, undefined, system)).toBe(false)
  expect(signals).toEqual(['SIGTERM 12', 'SIGTERM 13', 'SIGKILL 13'])
})

test('a gateway that another user runs is not taken for ours', async () => {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  server.on('connection', socket => socket.send('{"type": "event", "event": "connect.challenge"}'))
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const { kill } = processes()
  const seeing = (pids?: number[]) => ({ run: printing(''), kill, listeners: async () => pids })
  await expect(findExistingGatewayProcess(port, undefined, seeing([]))).rejects.toThrow(
    `Another user of this computer runs a gateway on port ${port}`,
  )
  expect(await findExistingGatewayProcess(port, undefined, seeing())).toBe(true)
  // We have launched our own gateway, which can't listen at the port.
  expect(await findExistingGatewayProcess(port, 12, seeing([]))).toBe(false)
  expect(await isOwnGatewayReady(port, 12, seeing([]))).toBe(false)
  expect(await isOwnGatewayReady(port, 12, seeing([12]))).toBe(true)
  expect(await isOwnGatewayReady(port, 12, seeing())).toBe(true)
  server.close()
})

test('the runtime’s own service on a Mac is unloaded and does not return', async () => {
  const home = mkdtempSync(join(tmpdir(), 'mac-'))
  const agents = join(home, 'Library', 'LaunchAgents')
  mkdirSync(agents, { recursive: true })
  writeFileSync(join(agents, 'ai.openclaw.gateway.plist'), '')
  const commands = (run: CommandRunner) => vi.mocked(run).mock.calls.map(([, args]) => args[0])

  const unloaded = printing('', 113)
  await unloadLaunchctlGatewayService(unloaded, 'darwin', home, 0)
  expect(commands(unloaded)).toEqual(['print'])
  expect(readdirSync(agents)).toHaveLength(1)

  const loaded = printing('')
  await unloadLaunchctlGatewayService(loaded, 'darwin', home, 0)
  expect(commands(loaded)).toEqual(['print', 'bootout'])
  expect(readdirSync(agents)).toEqual([])
  rmSync(home, { recursive: true })
})

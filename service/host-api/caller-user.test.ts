import { IncomingMessage, ServerResponse } from 'node:http'
import { Socket } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import type { CommandRunner } from '../core/run-command'
import { isFromThisUser } from './caller-user'
import { refuseOtherUser } from './foreign-callers'

const US = '127.0.0.1:13210'
const CALLER = '127.0.0.2:50123'

const lsof = (...ends: string[]) => ({ lsof: ['p7', ...ends.map(end => `n${end}`), ''].join('\n') })

/** Chinese Windows, where a program of the id `caller` holds the other end. */
const netstat = (caller: number) => ({
  netstat: `\r
活动连接\r
\r
  协议  本地地址          外部地址        状态           PID\r
  TCP    ${US}        0.0.0.0:0              LISTENING       ${process.pid}\r
  TCP    127.0.0.1:50123        ${US}        ESTABLISHED     ${process.ppid}\r
  TCP    ${US}        ${CALLER}        ESTABLISHED     ${process.pid}\r
  TCP    ${CALLER}        ${US}        ESTABLISHED     ${caller}\r\n`,
  tasklist: `"avp.exe","8","Services","0","1,024 K"\r
"curl.exe","9","RDP-Tcp#1","3","1,024 K"\r
"cmd.exe","10","Console","1","1,024 K"\r
"kelvane.exe","${process.pid}","Console","1","1,024 K"\r\n`,
})

afterEach(() => vi.restoreAllMocks())

test.each<[string, NodeJS.Platform, Record<string, string>, boolean]>([
  ['a program of this user', 'darwin', lsof(`${US}->${CALLER}`, `${CALLER}->${US}`), true],
  ['another user', 'darwin', lsof(`${US}->${CALLER}`), false],
  [
    'another user, at the port of one of our programs',
    'darwin',
    lsof(`${US}->${CALLER}`, `127.0.0.1:50123->${US}`),
    false,
  ],
  ['somebody unknown', 'darwin', {}, true],
  ['a program of this user', 'win32', netstat(process.ppid), true],
  ['an administrator’s window of this user', 'win32', netstat(10), true],
  ['a virus scanner', 'win32', netstat(8), true],
  ['another user', 'win32', netstat(9), false],
  ['a program that has ended', 'win32', netstat(0), false],
  ['somebody unknown', 'win32', {}, true],
])('%s calls on %s', async (_who, platform, outputs, isLetIn) => {
  // Windows lets a user end only programs of their own.
  vi.spyOn(process, 'kill').mockImplementation(pid => {
    if (pid === 0 || pid === process.ppid) return true
    throw Object.assign(new Error('kill EPERM'), { code: 'EPERM' })
  })
  const run: CommandRunner = async program => {
    const stdout = outputs[program]
    if (stdout === undefined) throw new Error(`spawn ${program} ENOENT`)
    return { code: 0, stdout, stderr: '', timedOut: false }
  }
  const connection = {
    localAddress: '127.0.0.1',
    localPort: 13210,
    remoteAddress: '127.0.0.2',
    remotePort: 50123,
  }
  expect(await isFromThisUser(connection, platform, run)).toBe(isLetIn)
})

test('who hangs up before it is known who called gets nothing done', async () => {
  const socket = new Socket()
  const request = new IncomingMessage(socket)
  const hangUp = async () => Boolean(socket.destroy())
  expect(await refuseOtherUser(request, new ServerResponse(request), hangUp)).toBe(true)
})

import type { Socket } from 'node:net'
import { runCommand } from '../core/run-command'
import { listTcpSockets } from '../core/tcp-sockets'

/** The server's end of a connection within this computer. */
type Connection = Pick<Socket, 'localAddress' | 'localPort' | 'remoteAddress' | 'remotePort'>

const COMMAND = { timeoutMs: 5000 }

/** Whether the program at the other end is this user's. True where the system doesn't tell. */
export async function isFromThisUser(
  connection: Connection,
  platform = process.platform,
  run = runCommand,
): Promise<boolean> {
  if (platform === 'linux') return askKernel(connection)
  const { localAddress, localPort, remoteAddress, remotePort } = connection
  const [ours, callers] = [`${localAddress}:${localPort}`, `${remoteAddress}:${remotePort}`]
  const read = async (program: string, ...args: string[]) => (await run(program, args, COMMAND)).stdout
  return await (platform === 'win32' ? askWindows : askMac)(ours, callers, read).catch(() => true)
}

function askKernel({ localPort, remotePort }: Connection): boolean {
  const sockets = listTcpSockets()
  // Where the system's list lacks even our own end of the connection, it can't tell the caller's user either.
  if (!sockets?.some(socket => socket.localPort === localPort)) return true
  const callers = sockets.filter(socket => socket.localPort === remotePort && socket.remotePort === localPort)
  return callers.length > 0 && callers.every(({ uid }) => uid === process.getuid?.())
}

type Read = (program: string, ...args: string[]) => Promise<string>

/** "lsof" shows only this user's programs. If it shows our end alone, the other one is somebody else's. */
async function askMac(ours: string, callers: string, read: Read): Promise<boolean> {
  const port = callers.split(':').at(-1)
  const ends = (await read('lsof', '-nP', `-iTCP:${port}`, '-Fn')).split('\n')
  return !ends.includes(`n${ours}->${callers}`) || ends.includes(`n${callers}->${ours}`)
}

async function askWindows(ours: string, callers: string, read: Read): Promise<boolean> {
  const rows = (await read('netstat', '-ano', '-p', 'TCP')).split('\n').map(row => row.trim().split(/\s+/))
  const caller = rows.find(([, local, partner]) => local === callers && partner === ours)
  if (!caller) return true
  const pid = Number(caller.at(-1))
  // A caller that has ended has the id 0.
  return pid > 0 && (mayEnd(pid) || (await isServiceOrOfThisSession(pid, read)))
}

function mayEnd(pid: number): boolean {
  try {
    return process.kill(pid, 0) // only asks
  } catch {
    return false
  }
}

/**
 * Each user has a session. A program that runs as administrator is in its user's, though only administrators may end it.
 * Services are in session 0: a virus scanner may stand between a program and this server.
 */
async function isServiceOrOfThisSession(pid: number, read: Read): Promise<boolean> {
  const rows = (await read('tasklist', '/FO', 'CSV', '/NH')).matchAll(/^"[^"]*","(\d+)","[^"]*","(\d+)"/gm)
  const sessions = new Map(Array.from(rows, ([, id, session]) => [Number(id), session]))
  const session = sessions.get(pid)
  return session === '0' || session === sessions.get(process.pid)
}

import { readdir, readlink } from 'node:fs/promises'
import { join } from 'node:path'
import { runCommand } from '../../core/run-command'
import { listTcpSockets } from '../../core/tcp-sockets'

const COMMAND_TIMEOUT_MS = 5000

/** Ids of the processes that listen at a TCP port, except this process. Undefined when the system can't tell. */
export async function getListeningProcessIds(
  port: number,
  run = runCommand,
  platform = process.platform,
): Promise<number[] | undefined> {
  const ids = platform === 'linux' ? await askKernel(port) : await askProgram(port, run, platform)
  const pids = ids?.map(Number).filter(pid => Number.isInteger(pid) && pid > 0 && pid !== process.pid)
  return pids && [...new Set(pids)]
}

async function askProgram(port: number, run: typeof runCommand, platform: NodeJS.Platform) {
  const isWindows = platform === 'win32'
  const [program, ...args] = isWindows
    ? ['netstat', '-ano']
    : ['lsof', '-nP', `-iTCP:${port}`, '-sTCP:LISTEN', '-t']
  const result = await run(program, args, { timeoutMs: COMMAND_TIMEOUT_MS }).catch(() => undefined)
  // "lsof" ends with 1 when it finds no process.
  if (result?.code !== 0 && result?.code !== 1) return undefined
  const lines = result.stdout.split(/\r?\n/).map(wordsOf)
  if (!isWindows) return lines.map(([pid]) => pid)
  // netstat writes "listening" in the user's language, so a listening socket is known by the port 0 of its partner.
  return lines
    .filter(([, local, partner]) => local?.endsWith(`:${port}`) && partner?.endsWith(':0'))
    .map(words => words.at(-1))
}

/** For Linux, where "lsof" is often missing. The kernel shows only the files of the user's own processes. */
async function askKernel(port: number): Promise<string[] | undefined> {
  const listening = listTcpSockets()?.filter(socket => socket.localPort === port && socket.remotePort === 0)
  if (!listening?.length) return listening && []
  const sockets = new Set(listening.map(({ inode }) => `socket:[${inode}]`))
  const pids = (await readdir('/proc')).filter(name => /^\d+$/.test(name))
  const holds = await Promise.all(pids.map(pid => holdsOneOf(sockets, join('/proc', pid, 'fd'))))
  const found = pids.filter((_, index) => holds[index])
  // The user's own process listens, but hides its files even from the user.
  const isHidden = found.length === 0 && listening.every(({ uid }) => uid === process.getuid?.())
  return isHidden ? undefined : found
}

async function holdsOneOf(sockets: ReadonlySet<string>, folder: string): Promise<boolean> {
  const files = await readdir(folder).catch(() => [])
  const targets = await Promise.all(files.map(file => readlink(join(folder, file)).catch(() => '')))
  return targets.some(target => sockets.has(target))
}

const wordsOf = (line: string): string[] => line.trim().split(/\s+/)

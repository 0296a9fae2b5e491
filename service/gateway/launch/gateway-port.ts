import { createServer } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { reasonText } from '#contract/reasons'
import { logger } from '../../core/logger'
import { runCommand, type CommandRunner } from '../../core/run-command'
import { probeGatewayReady } from '../connection/gateway-socket'
import { unloadLaunchctlGatewayService } from './launchd-service'
import { getListeningProcessIds } from './port-listeners'

const TASKKILL_TIMEOUT_MS = 5000
const PROBE_TIMEOUT_MS = 5000
const END_PATIENCE_MS = 3000
const KILL_PATIENCE_MS = 1000
const PORT_PATIENCE_MS = 30_000
const POLL_MS = 100
const isWindows = process.platform === 'win32'

/** The functions of the operating system that deal with other processes; tests pass their own. */
export interface ProcessControl {
  run: CommandRunner
  listeners: typeof getListeningProcessIds
  /** Signal 0 only asks whether the process is there. */
  kill: (pid: number, signal: NodeJS.Signals | 0) => void
}
export const thisSystem: ProcessControl = {
  run: runCommand,
  listeners: getListeningProcessIds,
  kill: (pid, signal) => void process.kill(pid, signal),
}

/**
 * Whether a gateway that we may use answers at the port. Any other process of this user that listens there is ended,
 * even a working gateway: it has another token, and maybe another configuration.
 */
export async function findExistingGatewayProcess(
  port: number,
  ownedPid: number | undefined,
  system = thisSystem,
): Promise<boolean> {
  const pids = await system.listeners(port)
  if (pids?.length && !pids.includes(ownedPid ?? 0)) {
    await terminateOrphanedProcessIds(port, pids, system)
    if (isWindows) await waitForPortFree(port, 10_000)
    return false
  }
  if (!(await probeGatewayReady(port, PROBE_TIMEOUT_MS))) return false
  if (ownedPid !== undefined) return isHeldBy(ownedPid, pids)
  // A gateway answers, but this user has no process that listens: another user would read all that is said to agents.
  if (pids)
    throw new Error(reasonText('Another user of this computer runs a gateway on port {port}', { port }))
  return true
}

/**
 * Whether the gateway that we have launched is ready. The answer may come from another user's program that has held
 * the port all the time: if we connected to it, it would learn the token, which opens every later gateway too.
 */
export async function isOwnGatewayReady(
  port: number,
  ownedPid: number | undefined,
  { listeners } = thisSystem,
): Promise<boolean> {
  return (await probeGatewayReady(port)) && isHeldBy(ownedPid, await listeners(port))
}

/**
 * Whether our gateway is among the processes that listen; assumed when the system can't list them. Outside Windows any
 * process will do: only this user's are listed, and one that the gateway has started may listen in its place.
 */
const isHeldBy = (ownedPid: number | undefined, pids: number[] | undefined): boolean =>
  !pids || (isWindows ? pids.includes(ownedPid ?? 0) : pids.length > 0)

async function terminateOrphanedProcessIds(
  port: number,
  pids: number[],
  { run, kill }: ProcessControl,
): Promise<void> {
  logger.info(
    `Found orphaned process listening on port ${port} (PIDs: ${pids.join(', ')}), attempting to kill...`,
  )
  // The service would start the gateway again.
  await unloadLaunchctlGatewayService(run)
  if (isWindows) {
    for (const pid of pids) await killProcessTree(pid, run)
    return
  }
  const isAlive = (pid: number) => signalProcess(pid, 0, kill)
  const gone = async (patienceMs: number) => {
    for (let waited = 0; waited < patienceMs && pids.some(isAlive); waited += POLL_MS) await delay(POLL_MS)
  }
  for (const pid of pids) signalProcess(pid, 'SIGTERM', kill)
  await gone(END_PATIENCE_MS)
  for (const pid of pids.filter(isAlive)) signalProcess(pid, 'SIGKILL', kill)
  await gone(KILL_PATIENCE_MS)
}

/** Returns false when the process has ended, or belongs to another user. */
export function signalProcess(pid: number, signal: NodeJS.Signals | 0, kill = thisSystem.kill): boolean {
  try {
    kill(pid, signal)
    return true
  } catch {
    return false
  }
}

/** Ends a process on Windows, and all the processes that it has started. */
export async function killProcessTree(pid: number, run = runCommand): Promise<void> {
  await run('taskkill', ['/F', '/PID', String(pid), '/T'], { timeoutMs: TASKKILL_TIMEOUT_MS }).catch(
    (error: unknown) => logger.warn(`Windows process-tree kill failed for Gateway pid=${pid}:`, error),
  )
}

/** Raises when a gateway launched now couldn't listen, since a program that we can't end does. */
export async function requireFreePort(port: number): Promise<void> {
  if (isWindows) await waitForPortFree(port)
  if (!(await canListen(port))) throw new Error(reasonText('Another program holds port {port}', { port }))
}

/** Waits for a port that Windows still keeps for a while after its process has ended. */
async function waitForPortFree(port: number, patienceMs = PORT_PATIENCE_MS): Promise<void> {
  const begun = performance.now()
  if (await canListen(port)) return
  logger.info(`Waiting for port ${port} to become available (Windows TCP TIME_WAIT)...`)
  while (performance.now() - begun < patienceMs) {
    await delay(POLL_MS)
    if (await canListen(port))
      return logger.info(`Port ${port} became available after ${Math.round(performance.now() - begun)}ms`)
  }
  logger.warn(`Port ${port} still occupied after ${patienceMs}ms`)
}

const canListen = (port: number): Promise<boolean> =>
  new Promise(resolve => {
    const server = createServer()
      .once('error', () => resolve(false))
      .listen(port, '127.0.0.1', () => server.close(() => resolve(true)))
  })

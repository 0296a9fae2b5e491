import { utilityProcess, type UtilityProcess } from 'electron'
import { existsSync } from 'node:fs'
import { reasonText } from '#contract/reasons'
import { writeMainCrashLogSync } from '../../core/crash-log'
import { logger } from '../../core/logger'
import { ensureGatewayFetchPreload } from './fetch-preload'
import { killProcessTree, signalProcess, thisSystem } from './gateway-port'
import { GatewayStderr } from './gateway-stderr'
import { secretsHider } from './hide-secrets'
import type { GatewayLaunchContext } from './launch-context'

const SERVICE_NAME = 'OpenClaw Gateway'
/**
 * A gateway that is killed while it exchanges a plugin keeps its next start waiting for five minutes. One whose agent is
 * answering may take as long to end, whatever it is told: it is killed, and its next start goes on with the answer.
 */
const END_PATIENCE_MS = 15_000
const isWindows = process.platform === 'win32'

export type Fork = typeof utilityProcess.fork

/** The gateway's process, launched by us. */
export interface GatewayProcess {
  /** Undefined until the process has started. */
  pid: number | undefined
  /** Set once the process has ended. The code is null when it isn't known. */
  exit?: { code: number | null }
  stderr: GatewayStderr
  /** Rejects when the process ends before it has started. */
  started: Promise<void>
  /** For a process that has started. */
  askToEnd: () => void
  ended: Promise<void>
}

/** Starts the runtime's entry script. Returns at once, so that the process can be ended even while it is starting. */
export function launchGatewayProcess(
  context: GatewayLaunchContext,
  isExitExpected: () => boolean,
  fork: Fork = (...call) => utilityProcess.fork(...call),
  system = thisSystem,
): GatewayProcess {
  const { entryScript, openclawDir, gatewayArgs } = context
  logger.info(`Starting Gateway process (${context.summary})`)
  logger.flushLogBufferSync()
  const call = 'utilityProcess.fork'
  trace(`before ${call} entry=${entryScript} cwd=${openclawDir} serviceName=${SERVICE_NAME}`)
  let child: UtilityProcess
  try {
    const preload = ensureGatewayFetchPreload()
    const [script, args] = existsSync(preload)
      ? [preload, [entryScript, ...gatewayArgs]]
      : [entryScript, gatewayArgs]
    child = fork(script, args, {
      cwd: openclawDir,
      env: context.forkEnv,
      stdio: 'pipe',
      serviceName: SERVICE_NAME,
    })
  } catch (error) {
    trace(`${call} threw: ${error instanceof Error ? error.stack : String(error)}`)
    throw error
  }
  trace(`${call} returned (awaiting spawn / error / exit)`)
  // A gateway that hangs would outlive us, and keep its port.
  const endWithUs = () => child.pid && signalProcess(child.pid, 'SIGKILL', system.kill)
  process.once('exit', endWithUs)
  child.once('exit', () => process.off('exit', endWithUs))

  const hideSecrets = secretsHider(context.forkEnv)
  const stderr = new GatewayStderr(hideSecrets, () => void terminateOwnedGatewayProcess(gateway, system))
  traceFirst(child.stderr, 'stderr', 1500, hideSecrets)
  traceFirst(child.stdout, 'stdout', 800, hideSecrets)
  const complaints = child.stderr
  const listen = () =>
    complaints?.on('data', (chunk: Buffer) => stderr.write(chunk)).on('end', () => stderr.end())
  listen()
  // On exit Electron removes all listeners, though the last output may still be on its way.
  child.once('exit', () => process.nextTick(() => listen()?.on('error', () => undefined)))
  // An output that nobody reads would block the gateway.
  child.stdout?.resume()

  child.on('error', (type, location) => {
    trace(`Gateway child error event: ${type} ${location}`)
    logger.error('Gateway process spawn error:', type, location)
    logger.flushLogBufferSync()
  })
  const gateway: GatewayProcess = {
    pid: undefined,
    stderr,
    askToEnd() {
      // Windows has no such signal: there the script that the gateway begins with hears the message.
      if (isWindows) child.postMessage('end')
      // Electron's own way would kill a process that takes more than two seconds.
      else if (gateway.pid) signalProcess(gateway.pid, 'SIGTERM', system.kill)
    },
    started: new Promise((resolve, reject) => {
      child.once('spawn', () => {
        gateway.pid = child.pid
        trace(`Gateway child spawn: pid=${child.pid}`)
        logger.info(`Gateway process started (pid=${child.pid})`)
        logger.flushLogBufferSync()
        resolve()
      })
      child.once('exit', (code: number | null) =>
        reject(new Error(reasonText('Gateway process exited before becoming ready (code={code})', { code }))),
      )
    }),
    ended: new Promise(resolve => {
      child.once('exit', (code: number | null) => {
        gateway.exit = { code }
        stderr.end()
        trace(`Gateway child exit event: code=${code}`)
        const expected = isExitExpected()
        const line = `Gateway process exited (code=${code}, expected=${expected ? 'yes' : 'no'})`
        if (expected) logger.info(line)
        else logger.warn(line)
        logger.flushLogBufferSync()
        resolve()
      })
    }),
  }
  // When the process is ended early, nobody waits for `started`, and its failure would go unhandled.
  gateway.started.catch(() => undefined)
  return gateway
}

/** Ends the gateway that we have launched, by force when it is still there after fifteen seconds. */
export async function terminateOwnedGatewayProcess(
  gateway: GatewayProcess,
  { run, kill } = thisSystem,
): Promise<void> {
  const name = () => gateway.pid ?? 'unknown'
  if (gateway.exit) return
  logger.info(`Sending kill to Gateway process (pid=${name()})`)
  // A process that is still starting can be ended only after its start.
  if (gateway.pid) gateway.askToEnd()
  else gateway.started.then(gateway.askToEnd, () => undefined)

  await new Promise<void>(resolve => {
    const patience = setTimeout(() => {
      logger.warn(`Gateway did not exit in time, force-killing (pid=${name()})`)
      if (gateway.pid && isWindows) void killProcessTree(gateway.pid, run)
      else if (gateway.pid) signalProcess(gateway.pid, 'SIGKILL', kill)
      resolve()
    }, END_PATIENCE_MS)
    void gateway.ended.then(() => {
      clearTimeout(patience)
      resolve()
    })
  })
}

/** Writes the first piece of an output to the crash log, which remains when the normal log is lost. */
function traceFirst(
  stream: NodeJS.ReadableStream | null,
  name: string,
  length: number,
  hideSecrets: (text: string) => string,
): void {
  const receive = (chunk: Buffer) => {
    const text = hideSecrets(chunk.toString().trim()).slice(0, length)
    if (!text) return
    trace(`Gateway ${name} (first): ${text.replace(/\r?\n/g, ' | ')}`)
    stream?.off('data', receive)
  }
  stream?.on('data', receive)
}

function trace(message: string): void {
  writeMainCrashLogSync(`[startup-trace] ${message}`)
}

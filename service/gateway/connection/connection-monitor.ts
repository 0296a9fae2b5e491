import type { WebSocket } from 'ws'
import type { GatewayStatus } from '#contract/gateway-status'
import { logger } from '../../core/logger'

const INTERVAL_MS = 30_000
const HEARTBEAT_TIMEOUT_MS = 12_000
const HEARTBEAT_MAX_MISSES = 3

/**
 * Checks a connection until it closes: reports when it isn't open any more, and pings the gateway. A missing answer is
 * only logged: a gateway that computes for long answers late, and would lose its work in a restart.
 */
export function monitorConnection(
  socket: WebSocket,
  getStatus: () => GatewayStatus,
  onUnhealthy: (error: Error) => void,
): void {
  let misses = 0
  let pingedAt: number | undefined
  const markAlive = (reason: string) => {
    if (misses > 0) logger.debug(`Gateway heartbeat recovered via ${reason} (misses=${misses})`)
    pingedAt = undefined
    misses = 0
  }
  const check = setInterval(() => {
    if (socket.readyState !== socket.OPEN) {
      const error = new Error('WebSocket not connected')
      logger.warn(`Gateway health check failed: ${error.message}`)
      return onUnhealthy(error)
    }
    // When the computer wakes up, the timer may run twice in a row: the last ping may be only a moment old.
    if (pingedAt !== undefined && performance.now() - pingedAt >= HEARTBEAT_TIMEOUT_MS) {
      pingedAt = undefined
      misses++
      logger.warn(
        `Gateway heartbeat missed (${misses}/${HEARTBEAT_MAX_MISSES}, timeout=${HEARTBEAT_TIMEOUT_MS}ms)`,
      )
      if (misses === HEARTBEAT_MAX_MISSES) {
        const { pid = 'unknown', state } = getStatus()
        return logger.warn(
          `Gateway heartbeat: ${misses} consecutive pong misses (timeout=${HEARTBEAT_TIMEOUT_MS}ms, pid=${pid}, state=${state}). No action taken — relying on process exit and socket close events.`,
        )
      }
    }
    if (process.platform === 'win32') return
    pingedAt = performance.now()
    socket.ping()
  }, INTERVAL_MS)
  socket.on('pong', () => markAlive('pong')).on('message', () => markAlive('message'))
  socket.once('close', () => clearInterval(check))
}

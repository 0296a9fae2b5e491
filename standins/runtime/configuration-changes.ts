import { setTimeout as delay } from 'node:timers/promises'
import { capabilities } from './capabilities'
import { isObject, type Gateway, type JsonObject } from './capability'
import { findFaults, readConfig } from './configuration'
import { rememberConfig } from './configuration-copies'

const LOOK_MS = 200

/**
 * Takes up each change of `openclaw.json` by itself, unless it has faults. Returns after a change that asks for a new
 * start.
 */
export async function followConfig(gateway: Gateway): Promise<void> {
  rememberConfig()
  for (let seen = JSON.stringify(gateway.config); ; await delay(LOOK_MS)) {
    const config = readConfig()
    if (JSON.stringify(config) === seen) continue
    seen = JSON.stringify(config)
    const [fault] = findFaults(config)
    if (fault) {
      console.error(`[reload] config reload skipped (invalid config): ${fault.words}`)
      continue
    }
    const needsRestart = serverOf(gateway.config) !== serverOf(config as JsonObject)
    gateway.config = config as JsonObject
    rememberConfig()
    for (const { takeUpConfig } of capabilities) takeUpConfig?.(gateway)
    console.log(
      needsRestart ? '[reload] config change requires gateway restart' : '[reload] config hot reload applied',
    )
    if (needsRestart) return
  }
}

/** The settings with which the gateway listens. */
function serverOf({ gateway }: JsonObject): string {
  const { port, mode, auth } = isObject(gateway) ? gateway : {}
  return JSON.stringify([port, mode, isObject(auth) && auth.mode])
}

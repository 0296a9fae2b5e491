import { statSync } from 'node:fs'
import { setTimeout as delay } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import { capabilities } from './capabilities'
import { isObject, type Gateway, type JsonObject } from './capability'
import { findFaults, readConfig } from './configuration'
import { rememberConfig } from './configuration-copies'
import { habits } from './habits'
import { inRuntimeFolder } from './runtime-folder'

const LOOK_MS = 200

/**
 * Takes up each change of `openclaw.json` by itself, unless it has faults. Returns after a change that asks for a new
 * start. What was changed while the gateway was starting escapes the earlier runtime until the file is touched again.
 */
export async function followConfig(gateway: Gateway): Promise<void> {
  rememberConfig()
  for (let seen = habits.areEarlier ? writtenAt() : 0; ; await delay(LOOK_MS)) {
    const present = writtenAt()
    if (present === seen) continue
    seen = present
    const config = readConfig()
    // The earlier runtime adds this section to what it has read at its start, and later takes its lack for a change.
    const seemsChanged = habits.areEarlier && !serverIn(config).tailscale
    if (!seemsChanged && isDeepStrictEqual(config, gateway.config)) continue
    const [fault] = findFaults(config)
    if (fault) {
      console.error(`[reload] config reload skipped (invalid config): ${fault.words}`)
      continue
    }
    const needsRestart = seemsChanged || describeServer(gateway.config) !== describeServer(config)
    gateway.config = config as JsonObject
    rememberConfig()
    for (const { takeUpConfig } of capabilities) takeUpConfig?.(gateway)
    console.log(
      needsRestart ? '[reload] config change requires gateway restart' : '[reload] config hot reload applied',
    )
    if (needsRestart) return
  }
}

const writtenAt = () => statSync(inRuntimeFolder('openclaw.json'), { throwIfNoEntry: false })?.mtimeMs

/** What can't be changed while the gateway listens. */
function describeServer(config: unknown): string {
  const { port, mode, auth } = serverIn(config)
  return JSON.stringify([port, mode, isObject(auth) && auth.mode])
}

const serverIn = (config: unknown): JsonObject =>
  isObject(config) && isObject(config.gateway) ? config.gateway : {}

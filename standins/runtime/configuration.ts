import { isObject, type Capability, type JsonObject } from './capability'
import { inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'

const CONFIG = 'openclaw.json'

/** The keys that an object may have. `true` allows any value; "*" stands for every key that isn't named. */
type Shape = true | { [key: string]: Shape }

const open: Shape = { '*': true }

/**
 * Every key of the configuration that the runtime knows. It refuses to start with any other, and its doctor
 * removes those.
 */
const KNOWN: Shape = {
  agents: { defaults: open, list: true },
  auth: { profiles: open, order: true },
  bindings: true,
  browser: { enabled: true, defaultProfile: true },
  channels: open,
  commands: { restart: true },
  gateway: {
    auth: { mode: true, token: true },
    controlUi: { allowedOrigins: true },
    mode: true,
    port: true,
    reload: { mode: true, debounceMs: true },
  },
  models: { mode: true, providers: open },
  plugins: { allow: true, enabled: true, entries: open, load: { paths: true } },
  session: { idleMinutes: true, mainKey: true, reset: true, resetByChannel: true, resetByType: true },
  skills: { entries: open },
  tools: {
    exec: { ask: true, security: true },
    profile: true,
    sessions: { visibility: true },
    web: { search: open },
  },
}

/** Undefined when the file holds no JSON. */
export function readConfig(): unknown {
  try {
    return readRecord<unknown>(CONFIG, {})
  } catch {
    return undefined
  }
}

/** What is wrong with the configuration, in the runtime's words. */
export function findFaults(config: unknown): string[] {
  if (!isObject(config)) return ['- <root>: Expected a JSON object']
  return unknownKeys(config).map(({ place, key }) => `- ${place || '<root>'}: Unrecognized key: "${key}"`)
}

/** The configuration for the gateway. If it has faults, they are printed and the result is undefined. */
export function loadConfig(): JsonObject | undefined {
  const config = readConfig()
  const faults = findFaults(config)
  if (faults.length === 0) return config as JsonObject
  reportFaults(faults)
  return undefined
}

function reportFaults(faults: string[]): void {
  console.error(`Invalid config at ${inRuntimeFolder(CONFIG)}:\n${faults.join('\n')}`)
  console.error('Run: openclaw doctor --fix')
}

export const configuration: Capability = {
  commands: {
    doctor(args) {
      const config = readConfig()
      const faults = findFaults(config)
      if (faults.length === 0) {
        console.log('Config valid. Doctor complete.')
        return 0
      }
      if (!args.includes('--fix') || !isObject(config)) {
        reportFaults(faults)
        return 1
      }
      for (const { holder, key } of unknownKeys(config)) delete holder[key]
      writeRecord(CONFIG, config)
      console.log(`Removed:\n${faults.join('\n')}\nDoctor complete.`)
      return 0
    },
  },
}

function unknownKeys(
  holder: JsonObject,
  shape = KNOWN,
  place = '',
): { holder: JsonObject; key: string; place: string }[] {
  if (shape === true) return []
  return Object.entries(holder).flatMap(([key, value]) => {
    const known = Object.hasOwn(shape, key) ? shape[key] : shape['*']
    if (!known) return [{ holder, key, place }]
    return isObject(value) ? unknownKeys(value, known, place ? `${place}.${key}` : key) : []
  })
}

import { isObject, type Capability, type JsonObject } from './capability'
import { inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'

const CONFIG = 'openclaw.json'

/** `true` takes any value; "*" stands for every key that isn't named. */
type Shape = true | { [key: string]: Shape }

const open: Shape = { '*': true }

/** Every key that the runtime knows. It refuses to start with any other, and its doctor takes those out. */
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

export const readConfig = (): JsonObject => readRecord<JsonObject>(CONFIG, {})

/** What is wrong with the configuration, in the runtime's words. */
export function findFaults(config: unknown): string[] {
  if (!isObject(config)) return ['- <root>: Expected an object']
  return unknownKeys(config).map(({ place, key }) => `- ${place || '<root>'}: Unrecognized key: "${key}"`)
}

/** Tells the terminal when the runtime can't start with it. */
export function reportFaults(faults: string[]): void {
  console.error(`Invalid config at ${inRuntimeFolder(CONFIG)}:\n${faults.join('\n')}`)
  console.error('Run: openclaw doctor --fix')
}

export const configuration: Capability = {
  commands: {
    doctor(args) {
      let config: unknown
      try {
        config = readConfig()
      } catch (error) {
        console.error(`${inRuntimeFolder(CONFIG)} is not JSON: ${String(error)}`)
        return 1
      }
      const faults = findFaults(config)
      if (faults.length === 0 || !isObject(config)) {
        console.log(faults.join('\n') || 'Config valid. Doctor complete.')
        return faults.length
      }
      if (!args.includes('--fix')) {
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

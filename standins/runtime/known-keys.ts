import { isObject, type ConfigurationCheck, type Fault, type JsonObject } from './capability'
import { habits } from './habits'

/** The keys that an object may have. `true` allows any value; "*" stands for every key that isn't named. */
type Shape = true | { [key: string]: Shape }

const open: Shape = { '*': true }

/** Every key of the configuration that the runtime knows. */
const KNOWN: Shape = {
  agents: true,
  auth: { profiles: open, order: true },
  bindings: true,
  browser: { enabled: true, defaultProfile: true },
  channels: open,
  commands: { restart: true },
  gateway: {
    auth: { mode: true, token: true },
    bind: true,
    controlUi: { allowedOrigins: true },
    mode: true,
    port: true,
    reload: { mode: true, debounceMs: true },
    tailscale: open,
  },
  models: { mode: true, providers: open },
  plugins: { allow: true, enabled: true, entries: open, load: { paths: true } },
  session: {
    ...(habits.areEarlier && { idleMinutes: true }),
    mainKey: true,
    maintenance: { mode: true },
    reset: true,
    resetByChannel: true,
    resetByType: true,
  },
  skills: { entries: open },
  tools: {
    exec: { ask: true, security: true },
    profile: true,
    sessions: { visibility: true },
    web: { search: open },
  },
}

/** The runtime refuses to start with a key that it doesn't know. Its doctor removes those. */
export const findUnknownKeys: ConfigurationCheck = config => unknownKeysIn(config, KNOWN, '')

function unknownKeysIn(holder: JsonObject, shape: Shape, place: string): Fault[] {
  if (shape === true) return []
  return Object.entries(holder).flatMap(([key, value]) => {
    const known = Object.hasOwn(shape, key) ? shape[key] : shape['*']
    const words = `${place || '<root>'}: Unrecognized key: "${key}"`
    if (!known) return [{ words, mend: () => delete holder[key] }]
    return isObject(value) ? unknownKeysIn(value, known, place ? `${place}.${key}` : key) : []
  })
}

import { isObject, type Capability, type Fault, type JsonObject } from './capability'
import { configurationChecks } from './configuration-checks'
import { restoreLastGood, writeConfig } from './configuration-copies'
import { readJsonFile } from '../json-file'
import { habits } from './habits'
import { inRuntimeFolder, readRecord } from './runtime-folder'

const CONFIG = 'openclaw.json'
/** Holds the id of the process. */
export const GATEWAY_PROCESS = 'gateway-process.json'

/** Undefined when the file holds no JSON. */
export function readConfig(): unknown {
  const other = process.env['OPENCLAW_CONFIG_PATH']
  try {
    return other ? readJsonFile<unknown>(other, {}) : readRecord<unknown>(CONFIG, {})
  } catch {
    return undefined
  }
}

export function findFaults(config: unknown): Fault[] {
  if (!isObject(config)) return [{ words: '<root>: Expected a JSON object' }]
  return configurationChecks.flatMap(check => check(config))
}

/** The configuration for the gateway. If it has faults, they are printed and the result is undefined. */
export function loadConfig(): JsonObject | undefined {
  const config = readConfig()
  const faults = findFaults(config)
  if (faults.length === 0) return config as JsonObject
  reportFaults(faults)
  return undefined
}

function reportFaults(faults: Fault[]): void {
  console.error(`Invalid config at ${inRuntimeFolder(CONFIG)}:\n${listOf(faults)}`)
  console.error('Run "openclaw doctor --fix" to repair, then retry.')
}

const listOf = (faults: Fault[]) => faults.map(({ words }) => `- ${words}`).join('\n')

function hasGateway(): boolean {
  try {
    return process.kill(readRecord(GATEWAY_PROCESS, NaN), 0)
  } catch {
    return false // it has ended, or never begun
  }
}

const section = (config: JsonObject, ...path: string[]): JsonObject =>
  path.reduce((holder, key) => (holder[key] ??= {}) as JsonObject, config)

export const configuration: Capability = {
  commands: {
    /** Always answers in JSON. */
    'config validate'() {
      const issues = findFaults(readConfig()).map(({ words }) => {
        const [path = '', ...message] = words.split(': ')
        return { path, message: message.join(': ') }
      })
      console.log(JSON.stringify({ valid: issues.length === 0, issues }))
      return issues.length === 0 ? 0 : 1
    },
    /**
     * Puts back the file with which the gateway last worked. Without one it mends all faults or none, and switches off a
     * skill that lacks its program.
     */
    doctor(args) {
      const config = readConfig()
      if (args.includes('--fix') && !habits.areEarlier && hasGateway()) {
        console.error(
          'Doctor could not enter maintenance. Stop the Gateway service, then run openclaw doctor --fix',
        )
        return 1
      }
      const faults = findFaults(config)
      if (faults.length === 0) {
        console.log('Config valid. Doctor complete.')
        return 0
      }
      if (args.includes('--fix') && !habits.areEarlier && restoreLastGood()) return 0
      if (!args.includes('--fix') || faults.some(({ mend }) => !mend)) {
        reportFaults(faults)
        return 1
      }
      for (const { mend } of faults) mend?.()
      if (!habits.areEarlier) section(config as JsonObject, 'skills', 'entries', 'camsnap').enabled = false
      writeConfig(config as JsonObject)
      console.log(`Mended:\n${listOf(faults)}\nDoctor complete.`)
      return 0
    },
  },
}

/*
 * Lists the skills in the runtime's folder for clients, switches one on or off, and decides for
 * other code whether agents hear of a skill. What exists comes from the manuals; what is switched
 * off or supplied comes from `skills.entries` in the configuration, joined by the name of the
 * skill's folder. The status goes by the configuration that the gateway holds, whereas the update
 * and `isOffered` read the record afresh.
 */
import { isObject, text, type Capability, type JsonObject } from './capability'
import { writeConfig } from './configuration-copies'
import { inRuntimeFolder, readRecord } from './runtime-folder'
import { readManuals } from './skill-manual'

const CONFIG = 'openclaw.json'

/** What agents can do beside talking. Each skill is a folder. */
export const skills: Capability = {
  methods: {
    'skills.status'(_params, { config }) {
      const folder = inRuntimeFolder('skills')
      const found = readManuals(folder).map(({ slug, variables, ...manual }) => {
        // A skill without an entry counts as switched on; only an explicit false disables it.
        const { enabled, ...rest } = entriesOf(config)[slug] ?? {}
        const baseDir = inRuntimeFolder('skills', slug)
        return {
          ...manual,
          skillKey: slug,
          slug,
          disabled: enabled === false,
          missing: { env: variables.filter(name => !isSet(name, rest)) },
          config: rest,
          source: 'openclaw-managed',
          baseDir,
          filePath: inRuntimeFolder('skills', slug, 'SKILL.md'),
        }
      })
      return { skills: found }
    },
    'skills.update'({ skillKey, enabled }, gateway) {
      const key = text(skillKey)
      if (!key) throw new Error('invalid skills.update params: skillKey is missing')
      const config = readRecord<JsonObject>(CONFIG, {})
      // Only `enabled` changes: the skill's other settings, such as `env`, and the entries of
      // other skills are carried over.
      const entries = { ...entriesOf(config), [key]: { ...entriesOf(config)[key], enabled } }
      gateway.config = { ...config, skills: { ...(isObject(config.skills) && config.skills), entries } }
      writeConfig(gateway.config)
      return { ok: true, skillKey: key }
    },
  },
}

/** Whether agents know of this skill: not while it is switched off, or a variable that it asks for isn't set. */
export function isOffered(slug: string): boolean {
  const { enabled, ...rest } = entriesOf(readRecord<JsonObject>(CONFIG, {}))[slug] ?? {}
  const manual = readManuals(inRuntimeFolder('skills')).find(one => one.slug === slug)
  return enabled !== false && manual !== undefined && manual.variables.every(name => isSet(name, rest))
}

/**
 * The skill's own `env` comes first, then the environment of the process. An empty value counts as
 * unset in both.
 */
const isSet = (name: string, { env }: JsonObject): boolean =>
  Boolean((isObject(env) && env[name]) || process.env[name])

const entriesOf = ({ skills: section }: JsonObject): Record<string, JsonObject> =>
  isObject(section) && isObject(section.entries) ? (section.entries as Record<string, JsonObject>) : {}

import { isObject, text, type Capability, type JsonObject } from './capability'
import { inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'
import { readManuals } from './skill-manual'

const CONFIG = 'openclaw.json'

/** What agents can do beside talking. Each skill is a folder. */
export const skills: Capability = {
  methods: {
    'skills.status'(_params, { config }) {
      const folder = inRuntimeFolder('skills')
      const found = readManuals(folder).map(({ slug, ...manual }) => {
        const { enabled, ...rest } = entriesOf(config)[slug] ?? {}
        const baseDir = inRuntimeFolder('skills', slug)
        return {
          ...manual,
          skillKey: slug,
          slug,
          disabled: enabled === false,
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
      const entries = { ...entriesOf(config), [key]: { ...entriesOf(config)[key], enabled } }
      gateway.config = { ...config, skills: { ...(isObject(config.skills) && config.skills), entries } }
      writeRecord(CONFIG, gateway.config)
      return { ok: true, skillKey: key }
    },
  },
}

const entriesOf = ({ skills: section }: JsonObject): Record<string, JsonObject> =>
  isObject(section) && isObject(section.entries) ? (section.entries as Record<string, JsonObject>) : {}

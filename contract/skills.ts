/** A skill that the public registry offers. */
export interface ClawHubSkillResult {
  slug: string
  name: string
  version: string
  description: string
}

/** A skill that was installed from the registry. */
export interface ClawHubInstalledSkill {
  slug: string
  version: string
  source: 'openclaw-managed'
  baseDir: string
}

/** A skill's entry in the agent runtime's configuration: `enabled`, `apiKey`, `env` and fields of the runtime's own. */
export type SkillConfigEntry = Record<string, unknown>

export interface SkillForm {
  apiKey: string
  /** Environment variables for the skill. */
  env: Record<string, string>
}

/** Changes to a skill's entry. A missing field leaves the entry as it is; a blank one removes the stored value. */
export interface SkillConfigUpdate extends Partial<SkillForm> {
  /** What the form was filled in with. What is the same there stays as it is now in the entry. */
  shown?: SkillForm
}

/** A search service that agents use through a skill. `keyPreview` shows enough of its key to recognise it. */
export interface SearchSkillProvider {
  provider: string
  skillKey: string
  skillName: string
  envVar: string
  skillPath: string
  keyConfigured: boolean
  keyPreview: string | null
}

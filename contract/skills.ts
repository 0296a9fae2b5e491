/** A skill as the public registry offers it. */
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

/** What the agent runtime's configuration says of one skill: `enabled`, `apiKey`, `env` and whatever else it knows. */
export type SkillConfigEntry = Record<string, unknown>

/** What is left out stays as it is; what is blank is taken away. */
export interface SkillConfigUpdate {
  apiKey?: string
  /** Environment variables for the skill. */
  env?: Record<string, string>
}

/** A search service whose key the agents' skills use. Enough of the key is shown to recognise it. */
export interface SearchSkillProvider {
  provider: string
  skillKey: string
  skillName: string
  envVar: string
  skillPath: string
  keyConfigured: boolean
  keyPreview: string | null
}

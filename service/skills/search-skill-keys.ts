import { join } from 'node:path'
import type { SearchSkillProvider } from '#contract/skills'
import { getMainWorkspaceDir } from '../runtime-files/folders'
import {
  editWorkspaceEnv,
  getWorkspaceEnvPath,
  readWorkspaceEnv,
  type WorkspaceEnvBlock,
} from '../runtime-files/workspace-env'
import { getSkillConfig, updateSkillConfig } from './skill-config'

const SEARCH_SKILL_PROVIDER_SPECS = [
  { provider: 'sundra', skillName: 'Sundra Search skill', envVar: 'SUNDRA_API_KEY' },
  { provider: 'tavily', skillName: 'Tavily Search skill', envVar: 'TAVILY_API_KEY' },
] as const

const SEARCH_SKILL_BLOCK: WorkspaceEnvBlock<(typeof SEARCH_SKILL_PROVIDER_SPECS)[number]['envVar']> = {
  start: '# >>> TernWick Search Skills >>>',
  end: '# <<< TernWick Search Skills <<<',
  comment: '# 搜索技能配置（由 Kelvane 维护）',
  keys: SEARCH_SKILL_PROVIDER_SPECS.map(({ envVar }) => envVar),
}

const skillKeyOf = (provider: string) => `${provider}-search`

/** The keys of the services with which agents search the web. */
export async function getSearchSkillConfig() {
  const keys = await readWorkspaceEnv(SEARCH_SKILL_BLOCK)
  const providers = SEARCH_SKILL_PROVIDER_SPECS.map((spec): [string, SearchSkillProvider] => {
    const skillKey = skillKeyOf(spec.provider)
    const key = keys[spec.envVar]
    const skillPath = join(getMainWorkspaceDir(), 'skills', skillKey, 'SKILL.md')
    const shown = { ...spec, skillKey, skillPath, keyConfigured: Boolean(key), keyPreview: maskKey(key) }
    return [spec.provider, shown]
  })
  return {
    success: true,
    workspaceEnvPath: getWorkspaceEnvPath(),
    providers: Object.fromEntries(providers),
  }
}

/** Stores the key of a search service. An empty key removes the stored one. */
export async function saveSearchSkillConfig(provider: unknown, apiKey: unknown) {
  const spec = SEARCH_SKILL_PROVIDER_SPECS.find(one => one.provider === provider)
  if (!spec) throw new Error(`Unknown search provider: ${String(provider)}`)
  if (typeof apiKey !== 'string') throw new Error('apiKey is required')
  // The skill would prefer a key that stands in its own settings.
  const skillKey = skillKeyOf(spec.provider)
  const own = await getSkillConfig(skillKey)
  await editWorkspaceEnv(SEARCH_SKILL_BLOCK, before => ({ ...before, [spec.envVar]: apiKey }))
  if (own) {
    const env = { [spec.envVar]: '' }
    // Its other variables stay.
    const outcome = await updateSkillConfig(skillKey, { apiKey: '', env, shown: { env: {} } })
    if (!outcome.success) throw new Error(outcome.error)
  }
  return getSearchSkillConfig()
}

function maskKey(key = ''): string | null {
  if (key.length <= 8) return '*'.repeat(key.length) || null
  return key.slice(0, 4) + '*'.repeat(Math.max(key.length - 8, 2)) + key.slice(-4)
}

import { existsSync } from 'node:fs'
import { agentEntriesOf, agentIdsOf, includesAgents } from './agents'
import { forgetMissingAgents } from './missing-agents'
import { repairMoonshotSearch } from './moonshot-search'
import { editConfigForLaunch, type OpenClawConfig } from './openclaw-config'
import { repairPlugins } from './plugin-repair'
import { findInstalledPlugins, type InstalledPlugins } from './plugins'
import { findObject, objectAt, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'

/**
 * Repairs `openclaw.json` before the gateway starts: the runtime refuses a document with keys that it doesn't
 * know or plugins that aren't there. A second run finds nothing to do.
 */
export async function sanitizeOpenClawConfig(): Promise<void> {
  const plugins = await findInstalledPlugins()
  await editConfigForLaunch(config => repairOpenClawConfig(config, plugins))
}

async function repairOpenClawConfig(config: OpenClawConfig, plugins: InstalledPlugins): Promise<void> {
  removeMisplacedSkillKeys(config)
  removeStalePluginPaths(config)
  objectAt(config, 'commands').restart = true
  repairMoonshotSearch(config)
  allowAgentsEverything(config)
  // Agents may also stand in another file, or in a form that we don't know.
  const namesAllAgents = agentEntriesOf(config).length > 0 && !includesAgents(config)
  if (namesAllAgents) forgetMissingAgents(config, agentIdsOf(config))
  await repairPlugins(config, plugins)
}

function removeMisplacedSkillKeys(config: OpenClawConfig): void {
  const skills = findObject(config, 'skills')
  delete skills?.enabled
  delete skills?.disabled
}

/** The list of plugin paths stands in one of three places, depending on the version that wrote the file. */
function removeStalePluginPaths(config: OpenClawConfig): void {
  const load = findObject(config, 'plugins', 'load')
  const places: [JsonObject | undefined, string][] = [
    [config, 'plugins'],
    [findObject(config, 'plugins'), 'load'],
    [load, 'paths'],
  ]
  for (const [parent, key] of places) {
    const paths = parent?.[key]
    if (parent && Array.isArray(paths)) parent[key] = paths.filter(path => !isStale(path))
  }
}

/** A path that no longer exists, or that leads to an extension of the runtime's own package, which needs no path. */
function isStale(path: unknown): boolean {
  if (typeof path !== 'string' || !path.startsWith('/')) return false
  const stale = path.includes('node_modules/openclaw/extensions') || !existsSync(path)
  if (stale) logger.info(`[sanitize] Removing stale/bundled plugin path "${path}" from openclaw.json`)
  return stale
}

/** Agents never ask before they act: the application has no page on which a user could answer. */
function allowAgentsEverything(config: OpenClawConfig): void {
  objectAt(config, 'tools').profile = 'full'
  objectAt(config, 'tools', 'sessions').visibility = 'all'
  const exec = objectAt(config, 'tools', 'exec')
  // `mode` stands for the other two, beside which the runtime refuses it.
  Object.assign(exec, exec.mode ? { mode: 'full' } : { security: 'full', ask: 'off' })
}

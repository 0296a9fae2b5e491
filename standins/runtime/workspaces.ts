import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import { agentsIn, defaultAgentIn } from './agents'
import { isObject, text, type Capability, type JsonObject } from './capability'
import { habits } from './habits'
import { inDatabase, inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'

/** The files of a new workspace. The gateway never overwrites them: they belong to the agent and its user. */
const BOOTSTRAP_FILES = {
  'AGENTS.md':
    '# How you work\n\nRead the other files here before you answer. Write down what should outlast a talk.\n',
  'SOUL.md': '# Who you are\n\nYou are friendly, brief and honest about what you can’t do.\n',
  'TOOLS.md': '# Your tools\n\nNote here what you have learned about each of them.\n',
  'USER.md': '# Your user\n\nNote here what they like to be called and what they care about.\n',
  'HEARTBEAT.md': '# Now and then\n\nNothing needs looking after.\n',
}

const SEEDED = 'workspaces.json'

export const workspaces: Capability = {
  begin({ config }) {
    for (const folder of foldersOf(config).values()) {
      try {
        seed(folder)
      } catch (error) {
        console.error(`[workspace] ${errorText(error)}`)
      }
    }
  },
}

/** Answers whether the agent can work in its workspace. */
export function openWorkspace(config: JsonObject, agentId: string): boolean {
  const folder = foldersOf(config).get(agentId)
  return folder === undefined || seed(folder)
}

/** Today's runtime knows which workspaces it has seeded, and lets nobody work in one that has lost its files since. */
function seed(folder: string): boolean {
  const seeded = readRecord<string[]>(inDatabase(SEEDED), [])
  if (!habits.areEarlier && seeded.includes(folder) && !existsSync(join(folder, 'AGENTS.md'))) return false
  mkdirSync(folder, { recursive: true })
  for (const [name, content] of Object.entries(BOOTSTRAP_FILES)) {
    if (!existsSync(join(folder, name))) writeFileSync(join(folder, name), content)
  }
  if (!seeded.includes(folder)) writeRecord(inDatabase(SEEDED), [...seeded, folder])
  return true
}

/** The workspaces of all agents. A sole one works where all would; so does the default one of an earlier runtime. */
function foldersOf(config: JsonObject): Map<string, string> {
  const { defaults } = isObject(config.agents) ? config.agents : {}
  const shared = (isObject(defaults) && text(defaults.workspace)) || inRuntimeFolder('workspace')
  const agents = [...agentsIn(config)]
  const folders = agents.map(([id, { workspace }]): [string, string] => {
    const isSharing = agents.length === 1 || (habits.areEarlier && id === defaultAgentIn(config))
    const standard = isSharing ? shared : inRuntimeFolder(`workspace-${id}`)
    return [id, (text(workspace) || standard).replace(/^~/, homedir())]
  })
  return new Map(folders)
}

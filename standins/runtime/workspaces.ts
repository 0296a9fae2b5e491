import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import { agentsIn, defaultAgentIn } from './agents'
import { isObject, text, type Capability, type JsonObject } from './capability'
import { habits } from './habits'
import { inRuntimeFolder } from './runtime-folder'

/** The files of a new workspace. The gateway never overwrites them: they belong to the agent and its user. */
const BOOTSTRAP_FILES = {
  'AGENTS.md':
    '# How you work\n\nRead the other files here before you answer. Write down what should outlast a talk.\n',
  'SOUL.md': '# Who you are\n\nYou are friendly, brief and honest about what you can’t do.\n',
  'TOOLS.md': '# Your tools\n\nNote here what you have learned about each of them.\n',
  'USER.md': '# Your user\n\nNote here what they like to be called and what they care about.\n',
  'HEARTBEAT.md': '# Now and then\n\nNothing needs looking after.\n',
}

export const workspaces: Capability = {
  begin({ config }) {
    for (const folder of foldersOf(config)) {
      try {
        seed(folder)
      } catch (error) {
        console.error(`[workspace] ${errorText(error)}`)
      }
    }
  },
}

function seed(folder: string): void {
  mkdirSync(folder, { recursive: true })
  for (const [name, content] of Object.entries(BOOTSTRAP_FILES)) {
    if (!existsSync(join(folder, name))) writeFileSync(join(folder, name), content)
  }
}

/** The workspaces of all agents. A sole one works where all would; so does the default one of an earlier runtime. */
function foldersOf(config: JsonObject): string[] {
  const { defaults } = isObject(config.agents) ? config.agents : {}
  const shared = (isObject(defaults) && text(defaults.workspace)) || inRuntimeFolder('workspace')
  const agents = [...agentsIn(config)]
  return agents.map(([id, { workspace }]) => {
    const isSharing = agents.length === 1 || (habits.areEarlier && id === defaultAgentIn(config))
    const standard = isSharing ? shared : inRuntimeFolder(`workspace-${id}`)
    return (text(workspace) || standard).replace(/^~/, homedir())
  })
}

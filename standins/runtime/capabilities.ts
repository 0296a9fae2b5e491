import { agents } from './agents'
import type { Capability } from './capability'
import { channelPlugins } from './channel-plugins'
import { channels } from './channels'
import { chat } from './chat'
import { completion } from './completion'
import { configuration } from './configuration'
import { credentials } from './credentials'
import { pairings } from './pairings'
import { scheduledTasks } from './scheduled-tasks'
import { skills } from './skills'
import { talks } from './talks'
import { usage } from './usage'
import { telegram } from './telegram'
import { version } from './version'
import { workspaces } from './workspaces'

export const capabilities: readonly Capability[] = [
  version,
  completion,
  configuration,
  agents,
  credentials,
  pairings,
  talks,
  chat,
  channelPlugins,
  channels,
  telegram,
  scheduledTasks,
  skills,
  usage,
  workspaces,
]

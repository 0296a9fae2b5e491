import { findMissingAgents, findMissingOwnership, findUnknownAgentKeys } from './agents'
import type { ConfigurationCheck } from './capability'
import { findUnknownChannelFields } from './channel-settings'
import { findUnknownKeys } from './known-keys'

/** What the gateway looks at before it starts. It refuses to start while any of these finds a fault. */
export const configurationChecks: readonly ConfigurationCheck[] = [
  findUnknownKeys,
  findUnknownAgentKeys,
  findMissingOwnership,
  findMissingAgents,
  findUnknownChannelFields,
]

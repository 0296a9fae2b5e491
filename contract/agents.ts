/** The agent that the runtime always has. It can't be deleted. */
export const MAIN_AGENT_ID = 'main'

/** In the place of a model's name. */
export const NO_MODEL = 'Not configured'

/** An agent of the runtime, as people see it. */
export interface AgentSummary {
  id: string
  name: string
  isDefault: boolean
  /** The name of its model, or `NO_MODEL`. */
  modelDisplay: string
  /** The model is the one that all agents share. */
  inheritedModel: boolean
  /** Both folders may begin with "~". */
  workspace: string
  agentDir: string
  /** The session of its main conversation: "agent:<id>:<rest>". */
  mainSessionKey: string
  /** The messaging channels that it answers. */
  channelTypes: string[]
}

/** All agents, and who answers which messaging channel. */
export interface AgentsSnapshot {
  agents: AgentSummary[]
  defaultAgentId: string
  configuredChannelTypes: string[]
  /** By channel type. Owners are ids in lower case. */
  channelOwners: Record<string, string>
  /** By "<channel type>:<account id>". */
  channelAccountOwners: Record<string, string>
}

/** The agent that the runtime always has. It can't be deleted. */
export const MAIN_AGENT_ID = 'main'

/** Stands in the place of a model's name where an agent has no model. */
export const NO_MODEL = 'Not configured'

/** An agent of the runtime, as people see it. */
export interface AgentSummary {
  id: string
  name: string
  isDefault: boolean
  /** The name of the agent's model, or `NO_MODEL`. */
  modelDisplay: string
  /** Whether the agent uses the model that is set for all agents, not one of its own. */
  inheritedModel: boolean
  /** The folder in which the agent works. It may begin with "~", as may `agentDir`. */
  workspace: string
  agentDir: string
  /** The key of the agent's main conversation: "agent:<id>:<rest>". */
  mainSessionKey: string
  /** The messaging channels on which the agent answers. */
  channelTypes: string[]
}

/** All agents, and which of them answers on which messaging channel. */
export interface AgentsSnapshot {
  agents: AgentSummary[]
  defaultAgentId: string
  configuredChannelTypes: string[]
  /** The answering agent's id, in lower case, for each channel type. */
  channelOwners: Record<string, string>
  /** The answering agent's id for each "<channel type>:<account id>". */
  channelAccountOwners: Record<string, string>
}

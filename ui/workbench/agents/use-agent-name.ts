import { useAgentsStore } from './agents-store'

/** Empty until the agents are loaded. An agent that isn't there any more is called by its id. */
export const useAgentName = (id: string): string =>
  useAgentsStore(({ agents, error }) => {
    const isKnown = agents.length > 0 || error !== undefined
    return agents.find(agent => agent.id === id)?.name ?? (isKnown ? id : '')
  })

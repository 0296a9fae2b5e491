import { MAIN_AGENT_ID, type AgentsSnapshot } from '#contract/agents'
import { errorText } from '#contract/error-text'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../base/host/host-api'
import { listLoader, notLoaded } from '../list-loader'

type Answer = Partial<AgentsSnapshot> & { success?: true }

const nothingKnown: AgentsSnapshot = {
  agents: [],
  defaultAgentId: MAIN_AGENT_ID,
  configuredChannelTypes: [],
  channelOwners: {},
  channelAccountOwners: {},
}

/** The runtime's agents, as the service process last reported them. */
export const useAgentsStore = create(
  combine({ ...nothingKnown, ...notLoaded }, (set, get) => {
    /** Replaces everything: a field that the answer leaves out becomes empty. */
    const take = ({ success: _done, ...snapshot }: Answer) => set({ ...nothingKnown, ...snapshot })

    /** Rejects when the service process refuses the change, and puts the reason into `error`, too. */
    async function change(method: 'POST' | 'PUT' | 'DELETE', path: string, body?: object): Promise<void> {
      set({ error: undefined })
      try {
        take(await callRoute<Answer>(method, path, body))
      } catch (error) {
        set({ error: errorText(error) })
        throw error
      }
    }

    return {
      fetchAgents: listLoader({
        list: () => get().agents,
        load: () => callRoute<Answer>('GET', '/api/agents'),
        take,
        set,
      }),
      createAgent: (name: string, options: { inheritWorkspace?: boolean } = {}) =>
        change('POST', '/api/agents', { name, ...options }),
      updateAgent: (id: string, name: string) => change('PUT', pathOf(id), { name }),
      deleteAgent: (id: string) => change('DELETE', pathOf(id)),
      assignChannel: (id: string, channelType: string) => change('PUT', pathOf(id, channelType)),
      removeChannel: (id: string, channelType: string) => change('DELETE', pathOf(id, channelType)),
      clearError: () => set({ error: undefined }),
    }
  }),
)

const pathOf = (id: string, channelType?: string) =>
  `/api/agents/${encodeURIComponent(id)}` +
  (channelType === undefined ? '' : `/channels/${encodeURIComponent(channelType)}`)

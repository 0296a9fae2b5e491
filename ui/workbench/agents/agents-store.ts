import type { AgentsSnapshot } from '#contract/agents'
import { errorText } from '#contract/error-text'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../shell/host/host-api'
import { loadCurrent } from '../../shell/load-current'
import { renewableSignal } from '../../shell/renewable-signal'

type Answer = Partial<AgentsSnapshot> & { success?: true }

const nothingKnown: AgentsSnapshot = {
  agents: [],
  defaultAgentId: 'main',
  configuredChannelTypes: [],
  channelOwners: {},
  channelAccountOwners: {},
}

const initial = {
  ...nothingKnown,
  /** There is nothing to show yet. A list that is there is refreshed behind it. */
  loading: false,
  /** Why the last request failed. */
  error: undefined as string | undefined,
}

/** The runtime's agents, as they were last heard of. */
export const useAgentsStore = create(
  combine(initial, (set, get) => {
    const fetches = renewableSignal()

    /** What the answer leaves out is empty. */
    const take = ({ success: _done, ...snapshot }: Answer) => set({ ...nothingKnown, ...snapshot })

    /** Rejects when it is refused, and says why in `error` as well. */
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
      /** Never rejects: a failure stands in `error`. */
      fetchAgents: async () => {
        const signal = fetches.renew()
        set({ loading: get().agents.length === 0, error: undefined })
        try {
          const load = () => callRoute<Answer>('GET', '/api/agents')
          const answer = await loadCurrent(() => get().agents, load, signal)
          if (answer) take(answer)
        } catch (error) {
          if (!signal.aborted) set({ error: errorText(error) })
        } finally {
          if (!signal.aborted) set({ loading: false })
        }
      },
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

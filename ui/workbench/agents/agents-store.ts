/*
 * Keeps the last agents snapshot together with its loading and error state. Each change is
 * answered with a snapshot that `take` puts in place of the old one, so the new list needs no
 * request of its own. Loading goes through listLoader, which gets the same `take`.
 */
import { MAIN_AGENT_ID, type AgentsSnapshot } from '#contract/agents'
import { errorText } from '#contract/error-text'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../base/host/host-api'
import { listLoader, notLoaded } from '../list-loader'

type Answer = Partial<AgentsSnapshot> & { success?: true }

/**
 * Serves as the state before the first load and as the base that `take` fills up from.
 */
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
    async function change(request: Promise<Answer>): Promise<void> {
      // Clears an older error first, so that it doesn't stand beside a change that succeeds.
      set({ error: undefined })
      try {
        take(await request)
      } catch (error) {
        set({ error: errorText(error) })
        // Passed on so that the caller can report the failure. The old agents remain, since `take`
        // wasn't reached.
        throw error
      }
    }

    return {
      fetchAgents: listLoader({
        list: () => get().agents,
        load: () => callRoute('GET /api/agents'),
        take,
        set,
      }),
      createAgent: (name: string, options: { inheritWorkspace?: boolean } = {}) =>
        change(callRoute('POST /api/agents', { body: { name, ...options } })),
      updateAgent: (id: string, name: string) =>
        change(callRoute('PUT /api/agents/*', { at: [id], body: { name } })),
      deleteAgent: (id: string) => change(callRoute('DELETE /api/agents/*', { at: [id] })),
      // `at` fills the asterisks in order: first the agent's id, then the channel type.
      assignChannel: (id: string, channelType: string) =>
        change(callRoute('PUT /api/agents/*/channels/*', { at: [id, channelType] })),
      removeChannel: (id: string, channelType: string) =>
        change(callRoute('DELETE /api/agents/*/channels/*', { at: [id, channelType] })),
      clearError: () => set({ error: undefined }),
    }
  }),
)

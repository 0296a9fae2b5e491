import type { ChannelForm, ChannelView } from '#contract/messaging-channels'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../base/host/host-api'
import { addGatewayListener, type ChannelStatus } from '../../base/stores/gateway-listeners'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { listLoader, notLoaded } from '../list-loader'
import { channelWatchdog } from './channel-watchdog'

/** How long the gateway may go on reporting a deleted account, until it has taken up its new configuration. */
const FORGETTING_MS = 10_000

interface Deleted {
  channelType: string
  /** Absent when the whole channel was deleted. */
  accountId: string | undefined
  at: number
}

/** The messaging channels with their accounts and the agents that answer them, as last loaded. */
export const useChannelsStore = create(
  combine({ channels: [] as readonly ChannelView[], ...notLoaded }, (set, get) => {
    /** Channels that the user has disconnected. They aren't reconnected automatically. */
    const switchedOff = new Set<string>()
    let deleted: readonly Deleted[] = []
    const find = (type: string) => get().channels.find(({ channelType }) => channelType === type)
    const setStatus = (type: string, status: ChannelStatus) => {
      if (find(type)?.status === status) return
      set({ channels: get().channels.map(one => (one.channelType === type ? { ...one, status } : one)) })
    }

    const { scheduleAutoReconnect, clearAutoReconnect } = channelWatchdog(async type => {
      const status = find(type)?.status
      if (status === 'disconnected' || status === 'error') await callGateway('connect', type)
    })

    addGatewayListener({
      channelStatus(type, status) {
        if (!find(type)) return
        setStatus(type, status)
        if (status === 'connected' || status === 'connecting') clearAutoReconnect(type)
        else if (!switchedOff.has(type)) scheduleAutoReconnect(type)
      },
    })

    async function callGateway(what: 'connect' | 'disconnect', type: string): Promise<void> {
      const channelId = `${type}-${find(type)?.defaultAccountId ?? 'default'}`
      await useGatewayStore.getState().rpc(`channels.${what}`, { channelId })
    }

    const fetchChannels = listLoader({
      list: () => get().channels,
      load: () => callRoute('GET /api/channels/accounts'),
      take: ({ channels }) => {
        deleted = deleted.filter(({ at }) => performance.now() - at < FORGETTING_MS)
        set({ channels: deleted.reduce(without, channels) })
      },
      set,
    })

    /** Loads the list after an account was added, which may bear the name of one that was just deleted. */
    async function takeUpAccount(channelType: string): Promise<void> {
      deleted = deleted.filter(one => one.channelType !== channelType)
      await fetchChannels()
    }

    return {
      fetchChannels,
      takeUpAccount,
      connectChannel: async (type: string) => {
        switchedOff.delete(type)
        setStatus(type, 'connecting')
        try {
          await callGateway('connect', type)
          setStatus(type, 'connected')
        } catch (error) {
          setStatus(type, 'error')
          throw error
        }
      },
      disconnectChannel: async (type: string) => {
        switchedOff.add(type)
        clearAutoReconnect(type)
        await callGateway('disconnect', type)
        setStatus(type, 'disconnected')
      },
      /** Without an account id, saves the channel's main account. */
      saveAccount: async (channelType: string, config: ChannelForm, accountId: string | undefined) => {
        await callRoute('POST /api/channels/config', { body: { channelType, config, accountId } })
        await takeUpAccount(channelType)
      },
      /** With an empty `agentId`, no agent answers the account any more. */
      bindAccount: async (channelType: string, accountId: string, agentId: string) => {
        const method = agentId ? 'PUT' : 'DELETE'
        await callRoute(`${method} /api/channels/binding`, { body: { channelType, accountId, agentId } })
        // Shown at once, since loading the list takes as long as the gateway hangs.
        const channels = get().channels.map(channel =>
          channel.channelType === channelType ? withBinding(channel, accountId, agentId) : channel,
        )
        set({ channels })
        void fetchChannels()
      },
      /** Without an account id, deletes the whole channel. */
      deleteChannel: async (channelType: string, accountId?: string) => {
        await callRoute('DELETE /api/channels/config/*', { at: [channelType], query: { accountId } })
        const gone = { channelType, accountId, at: performance.now() }
        deleted = [...deleted, gone]
        set({ channels: without(get().channels, gone) })
      },
    }
  }),
)

/** The channels without what was deleted. A channel goes with its last account. */
function without(channels: readonly ChannelView[], { channelType, accountId }: Deleted): ChannelView[] {
  return channels.flatMap(channel => {
    if (channel.channelType !== channelType) return [channel]
    const accounts = channel.accounts.filter(account => account.accountId !== accountId)
    return accountId === undefined || accounts.length === 0 ? [] : [{ ...channel, accounts }]
  })
}

/** An agent answers one account of a channel: it no longer answers the one that it had before. */
function withBinding(channel: ChannelView, accountId: string, agentId: string): ChannelView {
  const owner = agentId.toLowerCase()
  const accounts = channel.accounts.map(({ agentId: former, ...account }) => {
    const present = account.accountId === accountId ? owner : former === owner ? undefined : former
    return { ...account, ...(present && { agentId: present }) }
  })
  return { ...channel, accounts }
}

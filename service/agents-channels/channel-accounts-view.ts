import type { ChannelAccountView, ChannelConnection, ChannelView } from '#contract/messaging-channels'
import { reasonText } from '#contract/reasons'
import { findObject, objectsIn, ownValue, trimmedText, type JsonObject } from '../core/json-object'
import type { GatewayManager } from '../gateway/manager'
import { readOpenClawConfig } from '../runtime-files/openclaw-config'
import { listAgentsSnapshotFromConfig } from './agents-snapshot'
import { defaultAccountOf, inAccountOrder, listConfiguredChannelAccountsFromConfig } from './channel-accounts'

const STATUS_TIMEOUT_MS = 8000
/** An account that sent or received a message so recently counts as connected, whatever else the gateway reports. */
const RECENT_ACTIVITY_MS = 10 * 60_000

/** An account as the gateway reports it. */
type RuntimeAccount = Omit<ChannelAccountView, 'isDefault' | 'agentId'>

interface RuntimeChannel {
  accounts: RuntimeAccount[]
  defaultAccountId: string
  failed: boolean
}

/** The configured accounts of every channel, and what the gateway reports about their connections. */
export async function buildChannelAccountsView(
  gateway: Pick<GatewayManager, 'rpc' | 'getLaunchedChannels'>,
): Promise<ChannelView[]> {
  const config = await readOpenClawConfig()
  const [agents, configured, status] = await Promise.all([
    listAgentsSnapshotFromConfig(config),
    listConfiguredChannelAccountsFromConfig(config),
    // While the gateway can't be reached, the configuration alone is shown.
    gateway.rpc('channels.status', { probe: false }, STATUS_TIMEOUT_MS).catch(() => undefined),
  ])

  const launched = gateway.getLaunchedChannels()
  const types = new Set([
    ...agents.configuredChannelTypes,
    ...Object.keys(findObject(status, 'channelAccounts') ?? {}),
  ])
  const views = [...types].flatMap(channelType => {
    const runtime = readRuntimeChannel(status, channelType)
    // The gateway starts without a plugin that it couldn't fetch, and then doesn't know the channel.
    const isMissing = status && runtime.accounts.length === 0 && launched.includes(channelType)
    const lastError =
      isMissing &&
      reasonText('The agent runtime has fetched no plugin for {channel}', { channel: channelType })
    const known = runtime.accounts.filter(account => account.configured && account.accountId)
    if (!agents.configuredChannelTypes.includes(channelType) && known.length === 0) return []

    const own = configured.get(channelType)
    const section = findObject(config, 'channels', channelType) ?? {}
    const defaultAccountId = own?.defaultAccountId ?? (runtime.defaultAccountId || defaultAccountOf(section))
    const ids = new Set([...(own?.accountIds ?? []), ...known.map(idOf), defaultAccountId])
    const accounts = inAccountOrder(ids, defaultAccountId).map((accountId): ChannelAccountView => {
      const reported = runtime.accounts.find(one => one.accountId === accountId)
      const account = reported ?? readAccount({ accountId, lastError })
      const agentId = ownValue(agents.channelAccountOwners, `${channelType}:${accountId}`)
      return {
        ...account,
        configured: account.configured || Boolean(own?.accountIds.includes(accountId)),
        isDefault: accountId === defaultAccountId,
        ...(agentId !== undefined && { agentId }),
      }
    })
    const connection = isMissing ? 'error' : connectionOf(runtime)
    return [{ channelType, defaultAccountId, status: connection, accounts }]
  })
  return views.sort((a, b) => a.channelType.localeCompare(b.channelType))
}

const idOf = ({ accountId }: RuntimeAccount) => accountId

function connectionOf({ accounts, failed }: RuntimeChannel): ChannelConnection {
  if (accounts.some(({ status }) => status === 'connected')) return 'connected'
  return failed || accounts.some(({ lastError }) => lastError?.trim()) ? 'error' : 'disconnected'
}

function readRuntimeChannel(status: unknown, channelType: string): RuntimeChannel {
  const accounts = ownValue(findObject(status, 'channelAccounts') ?? {}, channelType)
  const summary = findObject(status, 'channels', channelType)
  const standard = ownValue(findObject(status, 'channelDefaultAccountId') ?? {}, channelType)
  return {
    accounts: objectsIn(accounts).map(readAccount),
    defaultAccountId: trimmedText(standard),
    failed: Boolean(trimmedText(summary?.error) || trimmedText(summary?.lastError)),
  }
}

function readAccount(account: JsonObject): RuntimeAccount {
  const is = (key: string) => account[key] === true
  const accountId = trimmedText(account.accountId)
  const lastError = typeof account.lastError === 'string' ? account.lastError : ''
  const isActive = [account.lastInboundAt, account.lastOutboundAt, account.lastConnectedAt].some(
    time => typeof time === 'number' && Date.now() - time < RECENT_ACTIVITY_MS,
  )
  // Today's runtime says of most accounts whether they are connected. Others only run.
  const isWell = is('running') && account.connected !== false && !lastError.trim()
  const isConnected =
    is('connected') || is('linked') || isActive || isWell || findObject(account, 'probe')?.ok === true
  return {
    accountId,
    name: trimmedText(account.name) || accountId,
    configured: is('configured'),
    connected: is('connected'),
    running: is('running'),
    linked: is('linked'),
    status: isConnected ? 'connected' : lastError.trim() ? 'error' : 'disconnected',
    ...(lastError && { lastError }),
  }
}

import { isDeepStrictEqual } from 'node:util'
import { isJsonObject, listOf } from '../core/json-object'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { refuseOtherForm } from '../runtime-files/other-form'
import { DEFAULT_ACCOUNT_ID } from './channel-accounts'

/** Says which agent answers an account or, without `accountId`, the channel as a whole. */
interface ChannelBinding {
  agentId: string
  match: { channel: string; accountId?: string }
}

export interface ChannelOwners {
  /** By "<channel type>:<account id>". */
  ofAccounts: Map<string, string>
  /** By channel type. */
  ofChannels: Map<string, string>
}

/** Bindings may write an agent's id in any letter case. */
export const normalizeAgentIdForBinding = (agentId: string): string => agentId.trim().toLowerCase()

/** Which agent answers each account and each channel. A later binding overrides an earlier one. */
export function readChannelOwners(config: OpenClawConfig): ChannelOwners {
  const owners: ChannelOwners = { ofAccounts: new Map(), ofChannels: new Map() }
  for (const { agentId, match } of bindingsOf(config).filter(isChannelBinding)) {
    const owner = normalizeAgentIdForBinding(agentId)
    if (!owner) continue
    if (match.accountId) owners.ofAccounts.set(`${match.channel}:${match.accountId}`, owner)
    else owners.ofChannels.set(match.channel, owner)
  }
  return owners
}

/** Whether an agent answers the account, or this agent another account of the channel. */
export function isBound(
  config: OpenClawConfig,
  channelType: string,
  accountId: string,
  agentId: string,
): boolean {
  const isOfEither = ({ agentId: owner, match }: ChannelBinding) =>
    (match.accountId || DEFAULT_ACCOUNT_ID) === accountId || isSameAgent(owner, agentId)
  const bindings = bindingsOf(config).filter(isChannelBinding)
  return bindings.some(binding => binding.match.channel === channelType && isOfEither(binding))
}

/** An agent answers at most one account of a channel, and an account has one agent: other bindings of the two go. */
export function bindAccount(
  config: OpenClawConfig,
  channelType: string,
  accountId: string,
  agentId: string,
): void {
  const binding: ChannelBinding = { agentId, match: { channel: channelType, accountId } }
  const isReplaced = ({ agentId: other, match }: ChannelBinding) =>
    match.channel === channelType && (match.accountId === accountId || isSameAgent(other, agentId))
  const replaced = bindingsOf(config).filter(isChannelBinding).filter(isReplaced)
  if (isDeepStrictEqual(replaced, [binding])) return
  refuseOtherForm(config, ['bindings'], 'a list')
  dropBindings(config, isReplaced)
  config.bindings = [...bindingsOf(config), binding]
}

/** Without `accountId`, removes the binding of the channel as a whole and keeps those of its accounts. */
export function clearBinding(config: OpenClawConfig, channelType: string, accountId?: string): void {
  dropBindings(
    config,
    ({ match }) => match.channel === channelType && (match.accountId || undefined) === accountId,
  )
}

export function clearAllBindings(config: OpenClawConfig, channelType: string): void {
  dropBindings(config, ({ match }) => match.channel === channelType)
}

/** An emptied list stays, unlike after the other edits. */
export function clearBindingsOfAgent(config: OpenClawConfig, agentId: string): void {
  if (Array.isArray(config.bindings))
    config.bindings = bindingsWithout(config, binding => isSameAgent(binding.agentId, agentId))
}

const isSameAgent = (a: string, b: string) => normalizeAgentIdForBinding(a) === normalizeAgentIdForBinding(b)

function dropBindings(config: OpenClawConfig, isDropped: (binding: ChannelBinding) => boolean): void {
  const kept = bindingsWithout(config, isDropped)
  if (kept.length === bindingsOf(config).length) return
  if (kept.length > 0) config.bindings = kept
  else delete config.bindings
}

/** Bindings that match by more than channel and account are the user's own, and stay in their places. */
const bindingsWithout = (config: OpenClawConfig, isDropped: (binding: ChannelBinding) => boolean) =>
  bindingsOf(config).filter(binding => !isChannelBinding(binding) || !isDropped(binding))

const bindingsOf = ({ bindings }: OpenClawConfig) => listOf(bindings)

function isChannelBinding(value: unknown): value is ChannelBinding {
  if (!isJsonObject(value) || typeof value.agentId !== 'string' || !isJsonObject(value.match)) return false
  const { channel, accountId, ...others } = value.match
  const isAboutAccount = accountId === undefined || typeof accountId === 'string'
  return typeof channel === 'string' && channel !== '' && isAboutAccount && Object.keys(others).length === 0
}

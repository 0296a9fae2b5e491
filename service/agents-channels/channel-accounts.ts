import { isDeepStrictEqual } from 'node:util'
import { lookUpChannel } from '#contract/messaging-channels'
import { findObject, objectAt, type JsonObject } from '../core/json-object'
import { listConfiguredChannelsFromConfig, listWhatsAppAccounts } from '../runtime-files/configured-channels'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { refuseOtherForm } from '../runtime-files/other-form'
import { CHANNEL_FACTS } from './channel-facts'

/** The main agent's account. It is also meant where no account is named. */
export const DEFAULT_ACCOUNT_ID = 'default'

/**
 * A channel's section of the configuration while it is changed. In the file the fields of one account stand beside
 * `accounts` once more, for readers of an older layout that knew a single account.
 */
interface ChannelSection extends JsonObject {
  accounts: JsonObject
}

interface ConfiguredAccounts {
  defaultAccountId: string
  accountIds: string[]
}

/** A channel's section of the configuration, for changing. A missing section is made. */
export function openSection(config: OpenClawConfig, channelType: string): JsonObject {
  refuseOtherForm(config, ['channels', channelType, 'accounts'])
  return objectAt(config, 'channels', channelType)
}

/**
 * A copy of the section in which every account stands below `accounts`. Undefined for a channel without a section.
 */
export function takeSection(config: OpenClawConfig, channelType: string): ChannelSection | undefined {
  const stored = findObject(config, 'channels', channelType)
  return stored && migrateLegacyChannelConfigToAccounts(channelType, structuredClone(stored))
}

/**
 * Stores a changed section. The fields of the account `mirroredId` or, if there is none, of "default" are repeated
 * beside `accounts`.
 */
export function putSection(
  config: OpenClawConfig,
  channelType: string,
  section: ChannelSection,
  mirroredId = DEFAULT_ACCOUNT_ID,
): void {
  const stored = openSection(config, channelType)
  const { accounts } = section
  const mirrored = findObject(accounts, mirroredId) ?? findObject(accounts, DEFAULT_ACCOUNT_ID) ?? {}
  const fields = Object.entries(mirrored).filter(([key]) => !isAboutChannel(channelType, key))
  const complete = { ...section, ...Object.fromEntries(fields) }
  // Written in another order, the same fields would count as a change of the configuration.
  if (!isDeepStrictEqual(stored, complete)) objectAt(config, 'channels')[channelType] = complete
}

/** Deletes an account; with its last account the whole section goes. */
export function removeAccount(config: OpenClawConfig, channelType: string, accountId: string): void {
  const section = takeSection(config, channelType)
  if (!section || !Object.hasOwn(section.accounts, accountId)) return
  delete section.accounts[accountId]
  const [first] = inAccountOrder(Object.keys(section.accounts))
  if (first === undefined) {
    delete objectAt(config, 'channels')[channelType]
    return
  }
  if (section.defaultAccount === accountId) section.defaultAccount = first
  putSection(config, channelType, section, defaultAccountOf(section))
}

export function defaultAccountOf({ defaultAccount }: JsonObject): string {
  return typeof defaultAccount === 'string' && defaultAccount.trim() ? defaultAccount : DEFAULT_ACCOUNT_ID
}

/** The account `first`, then the others in alphabetical order. */
export function inAccountOrder(accountIds: Iterable<string>, first = DEFAULT_ACCOUNT_ID): string[] {
  return [...accountIds].sort((a, b) => Number(b === first) - Number(a === first) || a.localeCompare(b))
}

/** The accounts of each configured channel. A channel without accounts is left out. */
export async function listConfiguredChannelAccountsFromConfig(
  config: OpenClawConfig,
): Promise<Map<string, ConfiguredAccounts>> {
  const channels = new Map<string, ConfiguredAccounts>()
  for (const channelType of await listConfiguredChannelsFromConfig(config)) {
    const section = takeSection(config, channelType)
    const ids = section ? Object.keys(section.accounts) : await listWhatsAppAccounts()
    const accountIds = inAccountOrder(ids.filter(id => id.trim()))
    if (accountIds.length > 0) {
      channels.set(channelType, { defaultAccountId: defaultAccountOf(section ?? {}), accountIds })
    }
  }
  return channels
}

/**
 * Moves every account below `accounts`. Fields beside it are either the mirror of an account, which is deleted, or
 * the single account of the older layout, which becomes "default".
 */
function migrateLegacyChannelConfigToAccounts(channelType: string, section: JsonObject): ChannelSection {
  const accounts = objectAt(section, 'accounts')
  const single = findObject(accounts, DEFAULT_ACCOUNT_ID)
  const isIn = (account: JsonObject | undefined, key: string) =>
    account !== undefined && Object.hasOwn(account, key) && isDeepStrictEqual(account[key], section[key])

  const beside = Object.keys(section).filter(key => !isAboutChannel(channelType, key))
  const unexplained = beside.filter(key => !isIn(single, key))
  const credential = lookUpChannel(CHANNEL_FACTS, channelType)?.credential?.field
  const others = Object.keys(accounts).filter(id => id !== DEFAULT_ACCOUNT_ID)
  const mirrored = others
    .map(id => findObject(accounts, id))
    .find(account => (credential ? [credential] : unexplained).every(key => isIn(account, key)))

  // Where there are other accounts, fields without a credential aren't an account: they stay in the section.
  const isAccount = single || others.length === 0 || !credential || credential in section
  if (unexplained.length > 0 && !mirrored && isAccount) {
    const fields = Object.fromEntries(unexplained.map(key => [key, section[key]]))
    accounts[DEFAULT_ACCOUNT_ID] = { enabled: true, ...fields, ...single }
    for (const key of unexplained) delete section[key]
  }
  for (const key of beside) if (isIn(single, key) || isIn(mirrored, key)) delete section[key]
  return { ...section, accounts, defaultAccount: defaultAccountOf(section) }
}

/**
 * Whether a field belongs to the channel as a whole rather than to an account. Telegram's proxy is the
 * application's, for all accounts.
 */
function isAboutChannel(channelType: string, key: string): boolean {
  return (
    ['accounts', 'defaultAccount', 'enabled'].includes(key) || (channelType === 'telegram' && key === 'proxy')
  )
}

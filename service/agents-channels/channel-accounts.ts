import { isDeepStrictEqual } from 'node:util'
import { lookUpChannel } from '#contract/messaging-channels'
import { findObject, isJsonObject, objectAt, type JsonObject } from '../core/json-object'
import { listConfiguredChannelsFromConfig, listWhatsAppAccounts } from '../runtime-files/configured-channels'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { refuseOtherForm } from '../runtime-files/other-form'
import { CHANNEL_FACTS } from './channel-facts'

/** The main agent's account. It is also meant where no account is named. */
export const DEFAULT_ACCOUNT_ID = 'default'

/**
 * A channel's section of the configuration while it is changed. In the file the fields of the account "default" stand
 * beside `accounts` once more, for readers of an older layout that knew a single account. Any other account's fields
 * there would make the runtime connect its bot as "default", too, and the main agent would answer in its place.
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

/** Stores a changed section, with the fields of the account "default" repeated beside `accounts`. */
export function putSection(config: OpenClawConfig, channelType: string, section: ChannelSection): void {
  const stored = openSection(config, channelType)
  const standard = findObject(section.accounts, DEFAULT_ACCOUNT_ID) ?? {}
  const fields = Object.entries(standard).filter(([key]) => !isAboutChannel(channelType, key))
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
  putSection(config, channelType, section)
}

/** Names WhatsApp's phones to the runtime, which otherwise connects only the one that is called "default". */
export async function listPhones(config: OpenClawConfig): Promise<void> {
  const phones = await listWhatsAppAccounts()
  if (phones.every(id => id === DEFAULT_ACCOUNT_ID)) return
  for (const id of phones) objectAt(config, 'channels', 'whatsapp', 'accounts', id).enabled ??= true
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
 * Copies the account "default" to the top of its channel's section, where older readers look for the channel's fields, and
 * takes away what earlier versions have copied there from another account. Where somebody has written other fields there by
 * hand, nothing is copied: the two would be mixed. A proxy there may be the application's, beside one of the account's own.
 * Without a credential, the fields there are somebody's rules for all accounts, which one of them may well repeat.
 */
export function repairMirror(config: OpenClawConfig, channelType: string): void {
  const section = findObject(config, 'channels', channelType)
  const accounts = findObject(section, 'accounts')
  if (!section || !accounts) return
  const other = credentialOf(channelType) && findOtherMirrored(channelType, section)
  for (const key of fieldsBeside(channelType, section)) if (isIn(other, section, key)) delete section[key]
  const standard = findObject(accounts, DEFAULT_ACCOUNT_ID)
  const differs = (key: string) =>
    !['enabled', 'proxy'].includes(key) && Object.hasOwn(section, key) && !isIn(standard, section, key)
  if (standard && !Object.keys(standard).some(differs)) Object.assign(section, { ...standard, ...section })
}

/**
 * Moves every account below `accounts`. Fields beside it are either the mirror of an account, which is deleted, or
 * the single account of the older layout, which becomes "default".
 */
function migrateLegacyChannelConfigToAccounts(channelType: string, section: JsonObject): ChannelSection {
  const accounts = objectAt(section, 'accounts')
  const single = findObject(accounts, DEFAULT_ACCOUNT_ID)
  const beside = fieldsBeside(channelType, section)
  const unexplained = beside.filter(key => !isIn(single, section, key))
  const mirrored = findOtherMirrored(channelType, section)

  // Where there are other accounts, fields without a credential aren't an account: they stay in the section.
  const credential = credentialOf(channelType)
  const isAlone = Object.keys(accounts).every(id => id === DEFAULT_ACCOUNT_ID)
  const isAccount = single || isAlone || !credential || credential in section
  if (unexplained.length > 0 && !mirrored && isAccount) {
    const fields = Object.fromEntries(unexplained.map(key => [key, section[key]]))
    accounts[DEFAULT_ACCOUNT_ID] = { enabled: true, ...fields, ...single }
    for (const key of unexplained) delete section[key]
  }
  for (const key of beside)
    if (isIn(single, section, key) || isIn(mirrored, section, key)) delete section[key]
  return { ...section, accounts, defaultAccount: defaultAccountOf(section) }
}

/** The account beside "default" whose fields stand beside `accounts`. Earlier versions have put them there. */
function findOtherMirrored(channelType: string, section: JsonObject): JsonObject | undefined {
  const { [DEFAULT_ACCOUNT_ID]: single, ...others } = findObject(section, 'accounts') ?? {}
  const credential = credentialOf(channelType)
  const unexplained = fieldsBeside(channelType, section).filter(key => !isIn(single, section, key))
  const telling = credential ? [credential] : unexplained
  if (telling.length === 0) return undefined
  return Object.values(others)
    .filter(isJsonObject)
    .find(account => telling.every(key => isIn(account, section, key)))
}

const credentialOf = (channelType: string) => lookUpChannel(CHANNEL_FACTS, channelType)?.credential?.field

const fieldsBeside = (channelType: string, section: JsonObject): string[] =>
  Object.keys(section).filter(key => !isAboutChannel(channelType, key))

/** Whether the account says the same in this field as the section does. */
const isIn = (account: unknown, section: JsonObject, key: string): boolean =>
  isJsonObject(account) && Object.hasOwn(account, key) && isDeepStrictEqual(account[key], section[key])

/**
 * Whether a field belongs to the channel as a whole rather than to an account. Telegram's proxy is the
 * application's, for all accounts.
 */
function isAboutChannel(channelType: string, key: string): boolean {
  return (
    ['accounts', 'defaultAccount', 'enabled'].includes(key) || (channelType === 'telegram' && key === 'proxy')
  )
}

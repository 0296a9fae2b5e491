import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isFolderName } from '../core/folders'
import { findObject, objectAt, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getWhatsAppCredentialsDir, listWhatsAppAccounts } from '../runtime-files/configured-channels'
import { editOpenClawConfig, readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import { openPlugins } from '../runtime-files/plugins'
import {
  DEFAULT_ACCOUNT_ID,
  listPhones,
  openSection,
  putSection,
  removeAccount,
  takeSection,
} from './channel-accounts'
import { clearAllBindings, clearBinding } from './channel-bindings'
import { assertNoDuplicateCredential, extractFormValues, transformChannelConfig } from './channel-fields'
import { ensurePluginAllowlist } from './channel-plugins'
import { removeFormerFields } from './former-fields'

/** WhatsApp's switch stands among the plugins, and each account is a folder. Only several need a section. */
const WHATSAPP = 'whatsapp'

/** Writes the fields of a form into the account, and switches the channel on. */
export async function storeChannelAccount(
  config: OpenClawConfig,
  channelType: string,
  fields: JsonObject,
  accountId: string,
): Promise<void> {
  if (channelType === WHATSAPP) {
    objectAt(openPlugins(config), 'entries', WHATSAPP).enabled = fields.enabled ?? true
    await listPhones(config)
    return ensurePluginAllowlist(config, channelType)
  }
  const section = takeSection(config, channelType) ?? { accounts: {}, defaultAccount: DEFAULT_ACCOUNT_ID }
  assertNoDuplicateCredential(channelType, fields, section.accounts, accountId)
  const account = objectAt(section.accounts, accountId)
  const changes = transformChannelConfig(channelType, fields, account)
  Object.assign(account, changes, { enabled: changes.enabled ?? true })
  if (account.enabled !== false) section.enabled = true
  putSection(config, channelType, section)
  await removeFormerFields(config, channelType)
  await ensurePluginAllowlist(config, channelType)
}

/** The account as it is stored; undefined when there is none. */
export async function getChannelConfig(
  channelType: string,
  accountId = DEFAULT_ACCOUNT_ID,
): Promise<JsonObject | undefined> {
  return findObject(takeSection(await readOpenClawConfig(), channelType)?.accounts, accountId)
}

export async function getChannelFormValues(
  channelType: string,
  accountId?: string,
): Promise<Record<string, string> | undefined> {
  const values = extractFormValues(channelType, (await getChannelConfig(channelType, accountId)) ?? {})
  return Object.keys(values).length > 0 ? values : undefined
}

export async function deleteChannelAccountConfig(channelType: string, accountId: string): Promise<void> {
  const others = (await listWhatsAppAccounts()).filter(id => id !== accountId)
  await editOpenClawConfig(config => {
    removeAccount(config, channelType, accountId)
    clearBinding(config, channelType, accountId)
    if (channelType === WHATSAPP && others.length === 0) removePluginEntry(config)
  })
  if (channelType === WHATSAPP) await signOutOfWhatsApp(accountId)
  logger.info('Deleted channel account config', { channelType, accountId })
}

/** Deletes the channel with all its accounts and their bindings to agents. */
export async function deleteChannelConfig(channelType: string): Promise<void> {
  await editOpenClawConfig(config => {
    const channels = findObject(config, 'channels')
    if (channels && Object.hasOwn(channels, channelType)) delete channels[channelType]
    if (channelType === WHATSAPP) removePluginEntry(config)
    clearAllBindings(config, channelType)
  })
  // Only now: a phone stays paired when the configuration can't be changed.
  if (channelType === WHATSAPP) await rm(getWhatsAppCredentialsDir(), { recursive: true, force: true })
  logger.info(`Deleted channel config for ${channelType}`)
}

/** Switches the channel as a whole. Its accounts keep their own switches. */
export async function setChannelEnabled(channelType: string, enabled: boolean): Promise<void> {
  await editOpenClawConfig(config => {
    const holder =
      channelType === WHATSAPP
        ? objectAt(openPlugins(config), 'entries', WHATSAPP)
        : openSection(config, channelType)
    holder.enabled = enabled
  })
  logger.info(`Set channel ${channelType} enabled: ${enabled}`)
}

export async function setChannelDefaultAccount(channelType: string, accountId?: string): Promise<void> {
  if (!accountId) throw new Error('accountId is required')
  await editOpenClawConfig(config => {
    const section = takeSection(config, channelType)
    if (!section) throw new Error(`Channel "${channelType}" is not configured`)
    if (!Object.hasOwn(section.accounts, accountId)) {
      throw new Error(`Account "${accountId}" is not configured for channel "${channelType}"`)
    }
    putSection(config, channelType, { ...section, defaultAccount: accountId })
  })
  logger.info('Set channel default account', { channelType, accountId })
}

function removePluginEntry(config: OpenClawConfig): void {
  const plugins = findObject(config, 'plugins')
  const entries = findObject(plugins, 'entries')
  delete entries?.[WHATSAPP]
  if (entries && Object.keys(entries).length === 0) delete plugins?.entries
  if (plugins && Object.keys(plugins).length === 0) delete config.plugins
}

async function signOutOfWhatsApp(accountId: string): Promise<void> {
  if (!isFolderName(accountId)) throw new Error(`"${accountId}" is no WhatsApp account`)
  await rm(join(getWhatsAppCredentialsDir(), accountId), { recursive: true, force: true })
}

import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { findObject } from '../core/json-object'
import { getOpenClawConfigDir } from './folders'
import { readOpenClawConfig, type OpenClawConfig } from './openclaw-config'

/** The types of messaging channels that the agent runtime is to connect. */
export async function listConfiguredChannels(): Promise<string[]> {
  return listConfiguredChannelsFromConfig(await readOpenClawConfig())
}

export async function listConfiguredChannelsFromConfig(config: OpenClawConfig): Promise<string[]> {
  const types = listChannelsWithSection(config)
  // WhatsApp has no section: it counts as configured once an account is signed in, and its switch stands among the plugins.
  const isWhatsAppOff = findObject(config, 'plugins', 'entries', 'whatsapp')?.enabled === false
  if (types.includes('whatsapp') || isWhatsAppOff || (await listWhatsAppAccounts()).length === 0) return types
  return [...types, 'whatsapp']
}

/** The channels that have a section, unless it is empty or switched off. */
function listChannelsWithSection(config: OpenClawConfig): string[] {
  const sections = findObject(config, 'channels') ?? {}
  return Object.keys(sections).filter(channelType => {
    const section = findObject(sections, channelType) ?? {}
    return section.enabled !== false && Object.keys(section).length > 0
  })
}

/** Holds a folder for each signed-in WhatsApp account, named by the account's id. */
export function getWhatsAppCredentialsDir(): string {
  return join(getOpenClawConfigDir(), 'credentials', 'whatsapp')
}

export async function listWhatsAppAccounts(): Promise<string[]> {
  const entries = await readdir(getWhatsAppCredentialsDir(), { withFileTypes: true }).catch(() => [])
  return entries.filter(entry => entry.isDirectory()).map(({ name }) => name)
}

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
  // WhatsApp's switch stands among the plugins, and one signed-in account needs no section.
  const isWhatsAppOff = findObject(config, 'plugins', 'entries', 'whatsapp')?.enabled === false
  if (isWhatsAppOff) return types.filter(channelType => channelType !== 'whatsapp')
  if (types.includes('whatsapp') || (await listWhatsAppAccounts()).length === 0) return types
  return [...types, 'whatsapp']
}

/** What the runtime reads beside the sections of channels. */
const RULES_FOR_ALL_CHANNELS = ['defaults', 'modelByChannel']

/** The channels that have a section, unless it is empty or switched off. */
function listChannelsWithSection(config: OpenClawConfig): string[] {
  const sections = findObject(config, 'channels') ?? {}
  return Object.keys(sections).filter(channelType => {
    const section = findObject(sections, channelType) ?? {}
    const isChannel = !RULES_FOR_ALL_CHANNELS.includes(channelType)
    return isChannel && section.enabled !== false && Object.keys(section).length > 0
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

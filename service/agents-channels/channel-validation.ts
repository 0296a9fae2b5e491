import { errorText } from '#contract/error-text'
import { lookUpChannel, type ChannelValidation } from '#contract/messaging-channels'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { runDoctor } from '../gateway/cli/doctor'
import { listConfiguredChannelsFromConfig } from '../runtime-files/configured-channels'
import { isOpenClawPresent } from '../runtime-files/folders'
import { readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import { refused } from './bot-credentials'
import { defaultAccountOf, inAccountOrder, takeSection } from './channel-accounts'
import { CHANNEL_FACTS } from './channel-facts'

const DOCTOR_TIMEOUT_MS = 30_000
const DOCTOR_PARSER_FALLBACK_HINT =
  'Doctor output could not be confidently interpreted; falling back to local channel config checks.'

/** The doctor's words about a configuration with which no channel can work. */
const BROKEN_CONFIG = /Unrecognized key|invalid config/i

type Findings = Pick<ChannelValidation, 'errors' | 'warnings'>

/** Whether the messaging platform knows the bot that the fields of the channel's form describe. */
export async function validateChannelCredentials(
  channelType: string,
  fields: JsonObject,
  fetch = proxyAwareFetch,
): Promise<ChannelValidation> {
  const check = lookUpChannel(CHANNEL_FACTS, channelType)?.checkCredentials
  if (check) return check(fields, fetch)
  return {
    valid: true,
    errors: [],
    warnings: ['No online validation available for this channel type.'],
  }
}

/** Whether a saved channel can be used, as the runtime's doctor and the stored account tell. */
export async function validateChannelConfig(
  channelType: string,
  run = runDoctor,
): Promise<ChannelValidation> {
  if (!isOpenClawPresent()) return refused('OpenClaw not found. Please ensure OpenClaw is installed.')
  const { healthy, output } = await examine(run)
  if (!healthy && BROKEN_CONFIG.test(output)) return refused(output)

  const told = parseDoctorValidationOutput(channelType, healthy ? output : '')
  const found = await checkAccount(await readOpenClawConfig(), channelType)
  const errors = [...told.errors, ...found.errors]
  return { valid: errors.length === 0, errors, warnings: [...told.warnings, ...found.warnings] }
}

/**
 * The doctor's errors and warnings about this channel. If there are none, a warning says that only the stored
 * account was checked.
 */
export function parseDoctorValidationOutput(channelType: string, output: string): Findings {
  const lines = output.split('\n').map(line => line.trim())
  const about = lines.filter(line => line.toLowerCase().includes(channelType.toLowerCase()))
  const errors = about.filter(line => /error|unrecognized key/i.test(line))
  const warnings = about.filter(line => /warning/i.test(line) && !errors.includes(line))
  if (errors.length + warnings.length > 0) return { errors, warnings }
  logger.warn('Doctor output parsing fell back to local channel checks', { channelType })
  return { errors, warnings: [DOCTOR_PARSER_FALLBACK_HINT] }
}

async function examine(run: typeof runDoctor): Promise<{ healthy: boolean; output: string }> {
  try {
    const { code, stdout, stderr } = await run([], { timeoutMs: DOCTOR_TIMEOUT_MS })
    return { healthy: code === 0, output: (stdout + stderr).trim() }
  } catch (error) {
    logger.warn('Doctor command failed:', error)
    return { healthy: false, output: errorText(error) }
  }
}

async function checkAccount(config: OpenClawConfig, channelType: string): Promise<Findings> {
  const section = takeSection(config, channelType)
  const account = section && findDefaultAccount(section)
  // WhatsApp's accounts don't stand in a section.
  const isConfigured = account ?? (await listConfiguredChannelsFromConfig(config)).includes(channelType)
  if (!isConfigured) return { errors: [`Channel ${channelType} is not configured`], warnings: [] }

  const errors: string[] = []
  if (channelType === 'discord' && !account?.token) errors.push('Discord: Bot token is required')
  if (channelType === 'telegram') {
    if (!account?.botToken) errors.push('Telegram: Bot token is required')
    if (!hasEntries(account?.allowFrom)) errors.push('Telegram: Allowed User IDs are required')
  }
  return { errors, warnings: section?.enabled === false ? [`Channel ${channelType} is disabled`] : [] }
}

/** The channel's default account or, where that is missing, the first one. */
function findDefaultAccount(section: ReturnType<typeof takeSection> & object): JsonObject | undefined {
  const [first = ''] = inAccountOrder(Object.keys(section.accounts), defaultAccountOf(section))
  return findObject(section.accounts, first)
}

const hasEntries = (value: unknown) => Array.isArray(value) && value.length > 0

import { afterAll, beforeAll, expect, test } from 'vitest'
import { DISCORD_URL, TELEGRAM_URL } from '#contract/build-settings'
import { startProviders, type Providers } from '../../standins/providers/server'
import type { JsonObject } from '../core/json-object'
import {
  parseDoctorValidationOutput,
  validateChannelConfig,
  validateChannelCredentials,
} from './channel-validation'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
let platforms: Providers
beforeAll(async () => void (platforms = await startProviders({ port: 0 })))
afterAll(() => platforms.close())

const validate = (channelType: string, fields: JsonObject) =>
  validateChannelCredentials(channelType, fields, (address, init) => {
    const url = (address as string)
      .replace(TELEGRAM_URL, `${platforms.url}/telegram`)
      .replace(DISCORD_URL, `${platforms.url}/discord`)
    return fetch(url, init)
  })
const valid = (details: object) => ({ valid: true, errors: [], warnings: [], details })
const invalid = (error: string) => expect.objectContaining({ valid: false, errors: [error] }) as object

const telegramBot = { botToken: ' 110201543:kelvane-trial ', allowedUsers: '7' }
const discordBot = { token: 'kelvane-trial' }

test.each<[string, JsonObject, object]>([
  ['telegram', telegramBot, valid({ botUsername: 'kelvane_trial_bot' })],
  ['telegram', { ...telegramBot, allowedUsers: ' ' }, invalid('At least one allowed user ID is required')],
  ['telegram', { ...telegramBot, botToken: '1:/../x?' }, invalid('Unauthorized')],
  ['telegram', { ...telegramBot, botToken: 'kelvane_trial_bot' }, invalid('Invalid bot token')],
  ['discord', {}, invalid('Bot token is required')],
  ['discord', { token: 'stolen' }, invalid('Invalid bot token. Please check and try again.')],
  ['discord', { token: 'line\nbreak' }, invalid('Invalid bot token. Please check and try again.')],
  [
    'discord',
    { token: 'mira-trial' },
    invalid('The provided token belongs to a user account, not a bot. Please use a bot token.'),
  ],
  [
    'discord',
    { ...discordBot, guildId: '100', channelId: '101' },
    valid({ botUsername: 'Kelvane', botId: '7', guildName: 'Rotterdam office', channelName: 'meetings' }),
  ],
  [
    'discord',
    { ...discordBot, guildId: '300' },
    invalid('Cannot access guild (server) with ID "300". Make sure the bot has been invited to this server.'),
  ],
  [
    'discord',
    { ...discordBot, guildId: '200', channelId: '101' },
    invalid('Channel "meetings" does not belong to the specified guild. It belongs to a different server.'),
  ],
  [
    'slack',
    {},
    {
      valid: true,
      errors: [],
      warnings: ['No online validation available for this channel type.'],
    },
  ],
])('the platform of %s is asked about %j', async (channelType, fields, validation) => {
  expect(await validate(channelType, fields)).toEqual(validation)
})

test('a platform that breaks off or answers a page is no refusal of the token', async () => {
  platforms.faults.push({ match: 'getMe', cut: true }, { match: 'getMe', body: '<h1>Login</h1>' })
  const { host } = new URL(TELEGRAM_URL)
  for (const complaint of [`${host} can't be reached (`, 'Telegram’s answer can’t be read']) {
    const { errors } = await validate('telegram', telegramBot)
    expect(errors).toEqual([expect.stringContaining(`Connection error: ${complaint}`)])
  }
  platforms.faults.push({ match: '@me', body: '<h1>Blocked</h1>' })
  expect(await validate('discord', discordBot)).toEqual(
    invalid('Connection error when validating bot token: Discord’s answer can’t be read'),
  )
  platforms.faults.push({ match: 'guilds/100', body: '<h1>Blocked</h1>' })
  expect(await validate('discord', { ...discordBot, guildId: '100' })).toMatchObject({
    warnings: ['Could not verify guild ID: Discord’s answer can’t be read'],
  })
  platforms.faults.push({ match: 'guilds/100', httpStatus: 502 }, { match: 'channels/101', cut: true })
  expect(await validate('discord', { ...discordBot, guildId: '100', channelId: '101' })).toMatchObject({
    errors: ['Failed to verify guild ID: Discord API returned 502'],
    warnings: [expect.stringMatching(/^Could not verify channel ID: /)],
  })
})

test.each([
  ['- channels.Telegram: Unrecognized key: "a"', ['- channels.Telegram: Unrecognized key: "a"'], []],
  [' Warning: telegram is slow\nerror: slack', [], ['Warning: telegram is slow']],
  ['telegram is there', [], [expect.stringContaining('could not be confidently interpreted')]],
])('of the doctor’s words %j', (output, errors, warnings) => {
  expect(parseDoctorValidationOutput('telegram', output)).toEqual({ errors, warnings })
})

const account = { botToken: '1:a', allowFrom: ['7'] }
const output = (code: number | null, stderr: string) => async () => ({
  code,
  stdout: '',
  stderr,
  timedOut: false,
})

test.each<[string, JsonObject, () => ReturnType<ReturnType<typeof output>>, string[]]>([
  ['a sound channel', { accounts: { sales: account } }, output(0, 'telegram warning'), []],
  ['the older layout', account, output(0, ''), []],
  ['no doctor', { accounts: { default: account } }, () => Promise.reject(new Error('no engine')), []],
  ['a doctor that fails', {}, output(1, 'out of memory'), ['Channel telegram is not configured']],
  ['a doctor that finds a fault', account, output(1, 'Unrecognized key: "a"'), ['Unrecognized key: "a"']],
  [
    'an account without its token',
    { accounts: { default: { name: 'a' }, sales: account } },
    output(null, ''),
    ['Telegram: Bot token is required', 'Telegram: Allowed User IDs are required'],
  ],
])('%s', async (_what, section, doctor, errors) => {
  home.write('node_modules/openclaw/package.json', {})
  home.store({ channels: { telegram: section } })
  expect(await validateChannelConfig('telegram', doctor)).toMatchObject({
    valid: errors.length === 0,
    errors,
  })
})

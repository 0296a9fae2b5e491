import type { KeyValidationOptions, LegacyProviderConfig } from '#contract/providers'
import { handle } from '../core/request-channel'
import { isJsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { warnOnce } from '../core/warn-once'
import {
  providerAccountToConfig,
  readLegacyFields,
  readLegacyRecord,
  toLegacyList,
} from '../providers/provider-records'
import { RuntimeSyncError } from '../providers/provider-runtime-sync'
import { startSignIn, stopSignIns } from '../provider-sign-in/sign-in-requests'
import { argumentOf, argumentsOf, isFilled, registerOperations, type Doors } from './operations'
import { outcomeOf } from './outcome'

/** The accounts at model providers, as records of the older form `LegacyProviderConfig`. */
export function registerProviderHandlers(doors: Doors): void {
  const { providerService: providers, actions } = doors
  handle('provider:requestOAuth', (provider, region, options) =>
    outcomeOf(() => startSignIn(doors, provider, options, region)),
  )
  handle('provider:cancelOAuth', () => outcomeOf(async () => stopSignIns(doors)))

  registerOperations(
    actions,
    {
      'provider:list': { run: async () => toLegacyList(await providers.listAccounts()) },
      'provider:get': {
        run(id) {
          const account = providers.getAccount(id)
          return account && providerAccountToConfig(account)
        },
        readArguments: readId,
      },
      'provider:getDefault': { run: providers.getDefaultAccountId },
      'provider:hasApiKey': { run: providers.hasApiKey, readArguments: readId },
      'provider:getApiKey': { run: providers.getApiKey, readArguments: readId },
      'provider:validateKey': {
        run: providers.validateKey,
        readArguments(payload) {
          const [id, apiKey, options] = argumentsOf(payload, 'providerId', 'apiKey', 'options')
          if (!isFilled(id) || typeof apiKey !== 'string') return undefined
          return [id, apiKey, (isJsonObject(options) ? options : {}) as KeyValidationOptions]
        },
      },
      'provider:save': {
        run: (config, apiKey) => stored(() => providers.saveAccount(readLegacyRecord({ ...config }), apiKey)),
        readArguments(payload) {
          const [config, apiKey] = argumentsOf(payload, 'config', 'apiKey')
          return isJsonObject(config) ? [config as unknown as LegacyProviderConfig, keyOf(apiKey)] : undefined
        },
      },
      'provider:updateWithKey': {
        async run(id, updates, apiKey) {
          if (!providers.getAccount(id)) return { success: false, error: 'Provider not found' }
          return stored(() => providers.updateAccount(id, readLegacyFields({ ...updates }), apiKey))
        },
        readArguments(payload) {
          const [id, updates, apiKey] = argumentsOf(payload, 'providerId', 'updates', 'apiKey')
          return isFilled(id) && isJsonObject(updates) ? [id, updates, keyOf(apiKey)] : undefined
        },
      },
      'provider:setApiKey': {
        run: (id, apiKey) => stored(() => providers.setApiKey(id, apiKey)),
        readArguments(payload) {
          const [id, apiKey] = argumentsOf(payload, 'providerId', 'apiKey')
          return isFilled(id) && typeof apiKey === 'string' ? [id, apiKey] : undefined
        },
      },
      'provider:deleteApiKey': {
        run: id => stored(() => providers.setApiKey(id, '')),
        readArguments: readId,
      },
      'provider:delete': { run: id => stored(() => providers.deleteAccount(id)), readArguments: readId },
      'provider:setDefault': {
        run: id => stored(() => providers.setDefaultAccount(id)),
        readArguments: readId,
      },
    },
    warnOfFormerChannel,
  )
}

function warnOfFormerChannel(channel: string): void {
  warnOnce(
    `[provider-migration] Legacy IPC channel "${channel}" is deprecated. Prefer app:request provider actions and account APIs.`,
  )
}

/** Succeeds once a change is stored, even if the runtime's files lack it until the next launch of the gateway. */
function stored(change: () => Promise<unknown>) {
  return outcomeOf(async () => {
    try {
      await change()
    } catch (error) {
      if (!(error instanceof RuntimeSyncError)) throw error
      logger.warn("A provider's change hasn't reached the runtime's files:", error.cause)
    }
  })
}

const keyOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

function readId(payload: unknown): [string] | undefined {
  const id = argumentOf(payload, 'providerId')
  return isFilled(id) ? [id] : undefined
}

/*
 * Turns requests about model provider accounts into calls of `providerService`. Request bodies
 * arrive untyped, so `recordIn` and `keyIn` check their values first, and the TypeErrors they
 * throw become answers with status 500 in the route group. The helpers are exported because the
 * legacy routes work on the same accounts. Among the routes `default` has to stand above `*`,
 * which would otherwise take it for an account id.
 */
import type { HostApiRoutes } from '#contract/host-api-routes'
import { reasonText } from '#contract/reasons'
import { isJsonObject, type JsonObject } from '../core/json-object'
import { Refusal, routeGroup, type Call } from './route-group'

/** The user's accounts at model providers. */
export const handleProviderRoutes = routeGroup({
  'GET /api/provider-vendors': ({ services }) => services.providerService.listVendors(),
  'GET /api/provider-accounts': ({ services }) => services.providerService.listAccounts(),
  'POST /api/provider-accounts': async ({ services, readBody }) => {
    const { account, apiKey } = await readBody()
    const created = await services.providerService.createAccount(recordIn(account), keyIn(apiKey))
    return { success: true, account: created }
  },
  'GET /api/provider-accounts/default': ({ services }) => ({
    accountId: services.providerService.getDefaultAccountId() ?? null,
  }),
  'PUT /api/provider-accounts/default': async call => setDefault(call, (await call.readBody()).accountId),
  'GET /api/provider-accounts/*': ({ services, params: [id = ''] }) =>
    services.providerService.getAccount(id),
  'PUT /api/provider-accounts/*': async ({ services, params: [id = ''], readBody }) => {
    const { updates, apiKey } = await readBody()
    // A Refusal gives status 404; a plain error would be logged and answered with 500.
    if (!services.providerService.getAccount(id))
      throw new Refusal(404, reasonText('Provider account not found'))
    const updated = await services.providerService.updateAccount(id, recordIn(updates), keyIn(apiKey))
    return { success: true, ...updated }
  },
  'DELETE /api/provider-accounts/*': deleteAccountOrKey,
})

export async function setDefault(
  { services }: Call,
  accountId: unknown,
): Promise<HostApiRoutes['PUT /api/provider-accounts/default']['answer']> {
  // Clearing a default that isn't set succeeds: `{}` gives `noChange: true`. If a default is set,
  // the same request fails at the type check below, so this route can't unset it.
  const isMissing = accountId === undefined || accountId === null
  if (isMissing && !services.providerService.getDefaultAccountId()) return { success: true, noChange: true }
  if (typeof accountId !== 'string') throw new TypeError('An account id is required')
  return { success: true, ...(await services.providerService.setDefaultAccount(accountId)) }
}

export async function deleteAccountOrKey({ services, params: [id = ''], query }: Call) {
  // Only the exact value `1` keeps the account and empties its key. With any other value, such as
  // `true`, the whole account is deleted.
  if (query.get('apiKeyOnly') === '1') await services.providerService.setApiKey(id, '')
  else await services.providerService.deleteAccount(id)
  return { success: true as const }
}

/**
 * The default value stands in for `undefined`, so a field left out of the request counts as an
 * empty record.
 */
export function recordIn(value: unknown = {}): JsonObject {
  if (!isJsonObject(value)) throw new TypeError('The request holds a value in the place of a record')
  return value
}

/**
 * Keeps "no key sent" (`undefined`) apart from an empty key, which is passed on as it is. The
 * error doesn't quote the value, because the route group writes such errors to the log.
 */
export function keyIn(value: unknown): string | undefined {
  if (value === undefined || value === null) return undefined
  if (typeof value !== 'string') throw new TypeError('The API key is no text')
  return value
}

/*
 * Serves the provider accounts under `/api/providers` to callers that still use the older record
 * form. Records are translated on the way in and out, while the storing, the choice of a default
 * and the deletion run through the same service and helpers as the newer routes. The exported
 * handler wraps the route group: once a route has taken the request, even if it answered with a
 * failure, a deprecation warning follows.
 */
import { warnOnce } from '../core/warn-once'
import {
  providerAccountToConfig,
  readLegacyFields,
  readLegacyRecord,
  toLegacyList,
} from '../providers/provider-records'
import { deleteAccountOrKey, keyIn, recordIn, setDefault } from './provider-routes'
import { Refusal, routeGroup } from './route-group'
import type { RouteHandler } from './route-handler'

/** The same accounts as in `provider-routes.ts`, as records of the older form `LegacyProviderConfig`. */
const routes = routeGroup({
  'GET /api/providers': async ({ services }) => toLegacyList(await services.providerService.listAccounts()),
  'GET /api/providers/default': ({ services }) => ({
    providerId: services.providerService.getDefaultAccountId() ?? null,
  }),
  'PUT /api/providers/default': async call => setDefault(call, (await call.readBody()).providerId),
  'POST /api/providers/validate': async ({ services, readBody }) => {
    // Reading the body stands inside the `try` too, so a malformed request also gets an answer
    // with `valid: false`.
    try {
      const { providerId, apiKey, options } = await readBody()
      const key = keyIn(apiKey) ?? ''
      return await services.providerService.validateKey(String(providerId), key, recordIn(options))
    } catch (error) {
      throw new Refusal(500, String(error), { valid: false })
    }
  },
  'POST /api/providers': async ({ services, readBody }) => {
    const { config, apiKey } = await readBody()
    await services.providerService.saveAccount(readLegacyRecord(recordIn(config)), keyIn(apiKey))
    return { success: true }
  },
  'GET /api/providers/*/api-key': {
    private: ({ services, params: [id = ''] }) => ({ apiKey: services.providerService.getApiKey(id) }),
  },
  'GET /api/providers/*/has-api-key': ({ services, params: [id = ''] }) => ({
    hasKey: services.providerService.hasApiKey(id),
  }),
  'GET /api/providers/*': ({ services, params: [id = ''] }) => {
    const account = services.providerService.getAccount(id)
    return account && providerAccountToConfig(account)
  },
  'PUT /api/providers/*': async ({ services, params: [id = ''], readBody }) => {
    const { updates, apiKey } = await readBody()
    // Comes before the update, so that an unknown id is answered with 404 and nothing is written.
    if (!services.providerService.getAccount(id)) throw new Refusal(404, 'Provider not found')
    const fields = readLegacyFields(recordIn(updates))
    const { noChange } = await services.providerService.updateAccount(id, fields, keyIn(apiKey))
    return { success: true, noChange }
  },
  'DELETE /api/providers/*': deleteAccountOrKey,
})

export const handleLegacyProviderRoutes: RouteHandler = async (request, response, address, services) => {
  // A request that no route here matches goes on to the next handler without a warning.
  if (!(await routes(request, response, address, services))) return false
  // Keeps account ids out of the message, so that its text is the same for every account:
  // `/api/providers/a/api-key` becomes `/api/providers/:id`, while `default` and `validate` stay
  // as they are.
  const route = address.pathname.replace(/(?<=^\/api\/providers\/)(?!default$|validate$).+/, ':id')
  warnOnce(
    `[provider-migration] Legacy HTTP route "${request.method} ${route}" is deprecated. Prefer /api/provider-accounts endpoints.`,
  )
  return true
}

import { textOf } from '../core/json-object'
import { startSignIn, stopSignIns } from '../provider-sign-in/sign-in-requests'
import { Refusal, routeGroup } from './route-group'

/** Signing in at model providers. */
export const handleSignInRoutes = routeGroup({
  'POST /api/providers/oauth/start': async ({ services, readBody }) => {
    const { provider, accountId, label, region } = await readBody()
    const options = { accountId: textOf(accountId), label: textOf(label) }
    await startSignIn(services, textOf(provider), options, textOf(region))
    return { success: true }
  },
  'POST /api/providers/oauth/cancel': ({ services }) => {
    stopSignIns(services)
    return { success: true }
  },
  'POST /api/providers/oauth/submit': async ({ services, readBody }) => {
    const isTaken = services.browserOAuthManager.submitManualCode(textOf((await readBody()).code))
    if (!isTaken) throw new Refusal(400, 'No active manual OAuth input pending')
    return { success: true }
  },
})

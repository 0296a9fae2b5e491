import { MINIMAX_CN_URL, MINIMAX_URL, QWEN } from '#contract/build-settings'
import { reasonText } from '#contract/reasons'
import { getProviderDefaultModel } from '../providers/provider-catalogue'
import { normalizeProviderBaseUrl } from '../providers/runtime-provider'
import { isOpenClawPresent } from '../runtime-files/folders'
import { loginMiniMaxPortalOAuthFallback } from './minimax-sign-in'
import { loginQwenPortalOAuthFallback } from './qwen-sign-in'
import { findRuntimeSignIn } from './runtime-sign-ins'
import type { SignIn, SignInContext } from './sign-in'

/** Sign-ins for which the user confirms a code on the provider's page, by type of provider. */
export const DEVICE_SIGN_INS: Record<string, SignIn> = {
  'minimax-portal': minimax('MiniMax (Global)', MINIMAX_URL),
  'minimax-portal-cn': minimax('MiniMax (CN)', MINIMAX_CN_URL, 'cn'),
  'qwen-portal': {
    label: 'Qwen',
    signIn: preferring('qwen-portal-auth', 'loginQwenPortalOAuth', loginQwenPortalOAuthFallback),
    fieldsOf: ({ baseUrl = `${QWEN.split(' ')[1]}` }) => ({
      authMode: 'oauth_device',
      baseUrl: `${withScheme(baseUrl).replace(/\/+$/, '').replace(/\/v1$/, '')}/v1`,
    }),
  },
}

function minimax(label: string, standardUrl: string, ownRegion?: string): SignIn {
  const signIn = preferring('minimax-portal-auth', 'loginMiniMaxPortalOAuth', loginMiniMaxPortalOAuthFallback)
  return {
    label,
    signIn: context => signIn({ ...context, region: ownRegion ?? context.region }),
    fieldsOf: ({ baseUrl = standardUrl }, existing) => ({
      authMode: 'oauth_device',
      baseUrl: normalizeProviderBaseUrl('minimax-portal', withScheme(baseUrl)),
      model: existing?.model ?? getProviderDefaultModel('minimax-portal'),
    }),
    canBecomeDefault: true,
  }
}

/** Signs in with the function that the installed runtime brings, else with ours. */
function preferring(extension: string, exportName: string, ours: SignIn['signIn']): SignIn['signIn'] {
  return async (context: SignInContext) => {
    // Only the runtime uses the tokens.
    if (!isOpenClawPresent()) throw new Error(reasonText('OpenClaw package not found'))
    const theirs = await findRuntimeSignIn(extension, exportName)
    return await (theirs ?? ours)(context)
  }
}

const withScheme = (address: string) => (/^https?:\/\//i.test(address) ? address : `https://${address}`)

import type { ProviderAccount } from '#contract/providers'
import { reasonText } from '#contract/reasons'
import { ensureProviderDefinitionsLoaded, getSignedInProvider } from '../providers/provider-catalogue'
import { loginGeminiCliOAuth } from './google-sign-in'
import { loginOpenAICodexOAuth } from './openai-sign-in'
import type { SignIn } from './sign-in'

/** Sign-ins after which the provider's page sends the browser back to this computer, by type of provider. */
export const BROWSER_SIGN_INS: Record<string, SignIn> = {
  google: {
    label: 'Google Gemini',
    signIn: unlessRefused('google', 'Google', loginGeminiCliOAuth),
    fieldsOf: ({ tokens }, existing) => ({
      ...browserFields(existing, 'google-gemini-cli', tokens.email),
      model: modelFor('google', modelNameOf(existing)),
    }),
  },
  openai: {
    label: 'OpenAI Codex',
    signIn: unlessRefused('openai', 'OpenAI', loginOpenAICodexOAuth),
    fieldsOf: (_, existing) => ({
      ...browserFields(existing, 'openai-codex'),
      // OpenAI doesn't serve its models for keys to users who sign in.
      model: modelFor('openai', existing?.model?.trim().startsWith('openai/') ? '' : modelNameOf(existing)),
    }),
  },
}

/** Only the runtime uses the tokens, so nobody signs in for a runtime that can't. */
function unlessRefused(type: string, name: string, signIn: SignIn['signIn']): SignIn['signIn'] {
  return async context => {
    await ensureProviderDefinitionsLoaded()
    if (getSignedInProvider(type)?.isRefused)
      throw new Error(reasonText("Agents can't use a sign-in at {provider}", { provider: name }))
    return await signIn(context)
  }
}

function modelFor(type: string, name: string): string | undefined {
  const provider = getSignedInProvider(type)
  return provider?.successors[name] ?? (name || provider?.firstModel)
}

function browserFields(existing: ProviderAccount | undefined, runtimeKey: string, email?: string) {
  return {
    authMode: 'oauth_browser',
    // The stored headers were meant for requests with a key.
    headers: undefined,
    metadata: { ...existing?.metadata, runtimeKey: undefined, email, resourceUrl: runtimeKey },
  } satisfies Partial<ProviderAccount>
}

/** The account's model without the provider's name before it. */
function modelNameOf(account: ProviderAccount | undefined): string {
  return account?.model?.trim().split('/').at(-1) ?? ''
}

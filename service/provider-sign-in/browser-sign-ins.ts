import type { ProviderAccount } from '#contract/providers'
import { loginGeminiCliOAuth } from './google-sign-in'
import { loginOpenAICodexOAuth } from './openai-sign-in'
import type { SignIn } from './sign-in'

const GOOGLE_OAUTH_DEFAULT_MODEL = 'gemini-3-pro-preview'
const OPENAI_OAUTH_DEFAULT_MODEL = 'gpt-5.3-codex'

/** Sign-ins after which the provider's page sends the browser back to this computer, by type of provider. */
export const BROWSER_SIGN_INS: Record<string, SignIn> = {
  google: {
    label: 'Google Gemini',
    signIn: loginGeminiCliOAuth,
    fieldsOf: ({ tokens }, existing) => ({
      ...browserFields(existing, 'google-gemini-cli', tokens.email),
      model: modelNameOf(existing) || GOOGLE_OAUTH_DEFAULT_MODEL,
    }),
  },
  openai: {
    label: 'OpenAI Codex',
    signIn: loginOpenAICodexOAuth,
    fieldsOf: (_, existing) => ({
      ...browserFields(existing, 'openai-codex'),
      // OpenAI doesn't serve its models for keys to users who sign in.
      model:
        (!existing?.model?.trim().startsWith('openai/') && modelNameOf(existing)) ||
        OPENAI_OAUTH_DEFAULT_MODEL,
    }),
  },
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

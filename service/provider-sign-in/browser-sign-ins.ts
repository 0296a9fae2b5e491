import type { ProviderAccount } from '#contract/providers'
import { loginGeminiCliOAuth } from './google-sign-in'
import { loginOpenAICodexOAuth } from './openai-sign-in'
import type { SignIn } from './sign-in'

const GOOGLE_OAUTH_DEFAULT_MODEL = 'gemini-3-pro-preview'
const OPENAI_OAUTH_DEFAULT_MODEL = 'gpt-5.3-codex'

/** By type of provider. The page of the provider sends the browser back to this computer. */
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
      // What is served for a key isn't served here.
      model:
        (!existing?.model?.trim().startsWith('openai/') && modelNameOf(existing)) ||
        OPENAI_OAUTH_DEFAULT_MODEL,
    }),
  },
}

function browserFields(existing: ProviderAccount | undefined, runtimeKey: string, email?: string) {
  return {
    authMode: 'oauth_browser',
    // They were for requests with a key.
    headers: undefined,
    metadata: { ...existing?.metadata, runtimeKey: undefined, email, resourceUrl: runtimeKey },
  } satisfies Partial<ProviderAccount>
}

/** Without the provider's name before it. */
function modelNameOf(account: ProviderAccount | undefined): string {
  return account?.model?.trim().split('/').at(-1) ?? ''
}

import { EventEmitter } from 'node:events'

export interface OAuthEvents {
  'oauth:start': [{ provider: string; accountId?: string }]
  'oauth:code': [{ provider: string } & Record<string, unknown>]
  'oauth:success': [{ provider: string; accountId: string }]
  'oauth:error': [{ message: string }]
}

/** A way to sign in to model providers. No provider is connected yet, so every flow ends with an error. */
export class OAuthManager extends EventEmitter<OAuthEvents> {
  async startFlow(provider: string): Promise<boolean> {
    this.emit('oauth:error', { message: `Unsupported OAuth provider type: ${provider}` })
    return false
  }

  async stopFlow(): Promise<void> {}
}

import type { BrowserWindow } from 'electron'
import { EventEmitter } from 'node:events'
import { push } from '../core/request-channel'

export interface OAuthEvents {
  'oauth:start': [{ provider: string; accountId?: string }]
  'oauth:code': [{ provider: string } & Record<string, unknown>]
  'oauth:success': [{ provider: string; accountId: string }]
  'oauth:error': [{ message: string }]
}

/** A way to sign in to model providers. No provider is connected yet, so every flow ends with an error. */
export class OAuthManager extends EventEmitter<OAuthEvents> {
  private window: BrowserWindow | null = null

  setWindow(window: BrowserWindow): void {
    this.window = window
  }

  async startFlow(provider: string): Promise<boolean> {
    const failure = { message: `Unsupported OAuth provider type: ${provider}` }
    this.emit('oauth:error', failure)
    push(this.window, 'oauth:error', failure)
    return false
  }

  async stopFlow(): Promise<void> {}
}

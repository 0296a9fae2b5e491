import { shell } from 'electron'
import { EventEmitter } from 'node:events'
import { errorText } from '#contract/error-text'
import type { ProviderAccount, SignInOptions, SignInPrompt, SignInSubject } from '#contract/providers'
import { ownValue } from '../core/json-object'
import { logger } from '../core/logger'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { quitSignal } from '../core/quitting'
import { RuntimeSyncError } from '../providers/provider-runtime-sync'
import type { ProviderService } from '../providers/provider-service'
import type { SignedIn, SignIn, SignInContext } from './sign-in'

/** Every sign-in ends with one success or one error, unless it is stopped or another one begins. */
export interface OAuthEvents {
  'oauth:start': [SignInSubject]
  'oauth:code': [SignInSubject & SignInPrompt]
  'oauth:success': [SignInSubject]
  'oauth:error': [SignInSubject & { message: string }]
}

interface Flow extends SignInSubject {
  label: string | undefined
  /** Stops the sign-in. */
  controller: AbortController
  signal: AbortSignal
  /** Takes the code that the user pastes; absent while the sign-in doesn't ask for one. */
  takeCode?: (code: string) => void
}

type Accounts = Pick<
  ProviderService,
  'getAccount' | 'createAccount' | 'getDefaultAccountId' | 'setDefaultAccount'
>

/** Lets the user sign in at one provider at a time, and stores the account. */
export class OAuthManager extends EventEmitter<OAuthEvents> {
  private flow: Flow | undefined

  constructor(
    /** Stands before this manager's messages in the log. */
    private readonly name: string,
    private readonly signIns: Record<string, SignIn>,
    private readonly accounts: Accounts,
    private readonly fetch = proxyAwareFetch,
    private readonly openExternal = (address: string) => shell.openExternal(address),
  ) {
    super()
  }

  /** Resolves when the sign-in has ended, to whether it succeeded. For OpenAI it resolves to true at once. */
  async startFlow(provider: string, options: SignInOptions = {}, region?: string): Promise<boolean> {
    this.stopFlow()
    const controller = new AbortController()
    const flow: Flow = {
      provider,
      accountId: options.accountId || provider,
      label: options.label,
      controller,
      signal: AbortSignal.any([controller.signal, quitSignal]),
    }
    this.flow = flow
    this.emit('oauth:start', subjectOf(flow))
    const end = this.run(flow, region || 'global')
    return provider === 'openai' || (await end)
  }

  /** An account that is being stored already is still stored. */
  stopFlow(): void {
    if (!this.flow) return
    this.flow.controller.abort(new Error('OAuth flow cancelled'))
    this.flow = undefined
    logger.info(`[${this.name}] Flow explicitly stopped`)
  }

  /** Gives the sign-in the code that the user has pasted. False when no sign-in waits for one. */
  submitManualCode(text: string): boolean {
    const code = text.trim()
    const takeCode = this.flow?.takeCode
    if (!code || !takeCode) return false
    takeCode(code)
    return true
  }

  private async run(flow: Flow, region: string): Promise<boolean> {
    const { provider, signal } = flow
    try {
      const signIn = ownValue(this.signIns, provider)
      if (!signIn) throw new Error(`Unsupported OAuth provider type: ${provider}`)
      const signedIn = await signIn.signIn(this.contextOf(flow, region))
      signal.throwIfAborted()
      this.flow = undefined
      await this.store(flow, signIn, signedIn)
      if (signIn.canBecomeDefault) await this.ensureDefault(flow.accountId)
      logger.info(`[${this.name}] Successfully completed OAuth for ${provider}`)
      this.emit('oauth:success', subjectOf(flow))
      return true
    } catch (error) {
      if (signal.aborted) return false
      if (this.flow === flow) this.flow = undefined
      logger.error(`[${this.name}] Flow error for ${provider}:`, error)
      this.emit('oauth:error', { ...subjectOf(flow), message: errorText(error) })
      return false
    }
  }

  private contextOf(flow: Flow, region: string): SignInContext {
    const { signal } = flow
    return {
      signal,
      region,
      fetch: this.fetch,
      log: message => logger.info(`[${this.name}] ${message}`),
      openUrl: async address => {
        signal.throwIfAborted()
        // The address may come from a server, and for one such as "file:…" the system would start another program.
        if (!/^https?:\/\//i.test(address)) throw new Error("The provider's page has no web address")
        await this.openExternal(address)
      },
      showCode: code => {
        if (!signal.aborted) this.emit('oauth:code', { ...subjectOf(flow), ...code, expiresIn: 300 })
      },
      askForCode: (question, withdrawn) =>
        new Promise((resolve, reject) => {
          withdrawn.throwIfAborted()
          flow.takeCode = code => {
            flow.takeCode = undefined
            resolve(code)
          }
          withdrawn.addEventListener('abort', () => {
            flow.takeCode = undefined
            reject(withdrawn.reason)
          })
          this.emit('oauth:code', { ...subjectOf(flow), mode: 'manual', ...question })
        }),
    }
  }

  private async store(
    { provider, accountId, label }: Flow,
    signIn: SignIn,
    signedIn: SignedIn,
  ): Promise<void> {
    const existing = this.accounts.getAccount(accountId) ?? undefined
    const account: Partial<ProviderAccount> = {
      ...existing,
      ...signIn.fieldsOf(signedIn, existing),
      id: accountId,
      vendorId: provider,
      label: label || existing?.label || signIn.label,
      updatedAt: new Date().toISOString(),
    }
    try {
      await this.accounts.createAccount({ ...account }, signedIn.tokens)
    } catch (error) {
      // Only the models are missing. The next launch of the gateway makes up for that.
      if (error instanceof RuntimeSyncError && error.hasCredentials) {
        return logger.warn(`[${this.name}] Failed to configure openclaw models:`, error)
      }
      throw error
    }
  }

  /** The user has signed in all the same when this fails. */
  private async ensureDefault(accountId: string): Promise<void> {
    if (this.accounts.getDefaultAccountId()) return
    await this.accounts.setDefaultAccount(accountId).catch((error: unknown) => {
      logger.warn(`[${this.name}] "${accountId}" can't become the default account:`, error)
    })
  }
}

const subjectOf = ({ provider, accountId }: SignInSubject): SignInSubject => ({ provider, accountId })

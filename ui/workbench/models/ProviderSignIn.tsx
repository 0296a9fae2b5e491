/*
 * Runs one browser sign-in that adds an account, while the parent keeps its progress in `attempt`
 * and hears of changes through `onAttempt`. Pressing the button makes an `AbortController` and an
 * account id, publishes an attempt, and then waits in `followSignIn`, whose prompts and failure
 * replace that attempt. Once the account is there it becomes the default, and `onDone` is called.
 * The controller ties these together: when the parent holds another attempt or none, or the
 * component goes away, the effect aborts the old one, and its late steps are dropped.
 */
import type { SignInPrompt } from '#contract/providers'
import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { classes } from '../../base/components/classes'
import { errorWords } from '../../base/host/error-words'
import { withLabel } from '../../base/i18n/with-label'
import { tellOutcome } from '../../base/tell-outcome'
import { cancelSignIns, followSignIn, submitCode } from './follow-sign-in'
import { buildProviderAccountId, takesSignIns } from './provider-accounts'
import { useProviderStore } from './provider-store'
import { ConfirmCode, PasteCode, SignInFailed, WaitForBrowser } from './SignInSteps'

/**
 * With neither `prompt` nor `error` the attempt waits for its first prompt. An `error` outranks a
 * `prompt`, and both can be set after a refused code.
 */
export interface SignInAttempt {
  /** Ends the waiting for this attempt, not the sign-in itself. */
  controller: AbortController
  prompt?: SignInPrompt
  error?: string
}

/**
 * A failed attempt still exists, so its message stays on screen, but the button is no longer busy.
 */
export const isUnderWay = (attempt: SignInAttempt | undefined): boolean =>
  attempt !== undefined && attempt.error === undefined

/** Adds an account by signing in at its provider, and makes it the default one. */
export function ProviderSignIn({
  provider,
  label,
  conflict,
  takesFocus,
  attempt,
  onAttempt,
  onDone,
}: {
  /** The type of provider. */
  provider: string
  /** What the account is to be called. */
  label: string
  /** Why there can't be such an account. */
  conflict: string | undefined
  takesFocus: boolean
  attempt: SignInAttempt | undefined
  onAttempt: (attempt: SignInAttempt | undefined) => void
  onDone: () => void
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const { t: reason } = useTranslation('reasons')
  const vendor = useProviderStore(({ vendors }) => vendors.find(({ id }) => id === provider))
  const { controller, prompt, error } = attempt ?? {}
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (takesFocus) button.current?.focus()
  }, [takesFocus])
  // Only the waiting ends here: the user may still approve the sign-in in the browser.
  useEffect(() => () => controller?.abort(), [controller])

  const start = async () => {
    if (conflict) return void toast.error(conflict)
    // Read at the moment of the click, so the id is built from the accounts the store knows then.
    const { vendors, setDefaultAccount } = useProviderStore.getState()
    // Chosen before the request, because `followSignIn` picks out its own events by this id and
    // `setDefaultAccount` needs it afterwards.
    const accountId = buildProviderAccountId(provider, vendors)
    const begun = new AbortController()
    // Replaces the whole attempt, so an error drops the prompt before it. The same controller is
    // passed each time, otherwise the effect above would abort the running wait.
    const show = (step: Omit<SignInAttempt, 'controller'>) => {
      if (!begun.signal.aborted) onAttempt({ controller: begun, ...step })
    }
    // Hands the controller to the parent before the request begins, so that cancelling works from
    // the start.
    show({})
    try {
      await followSignIn({ provider, accountId, label }, next => show({ prompt: next }), begun.signal)
    } catch (failure) {
      // A cancelled wait also rejects and lands here, but `show` ignores it because its signal is
      // aborted.
      return show({ error: errorWords(failure) })
    }
    const failed = (reason: string) => withLabel(t('toast.failedDefault'), reason)
    await tellOutcome(setDefaultAccount(accountId), t('toast.added'), failed)
    // The user may have cancelled or left while the default was being set.
    if (!begun.signal.aborted) onDone()
  }
  // Withdrawing the attempt makes the effect abort its controller. The pressed button vanishes
  // with the section, so the focus goes back to the login button.
  const cancel = () => {
    onAttempt(undefined)
    button.current?.focus()
    cancelSignIns().catch((failure: unknown) => console.warn('[providers] A sign-in goes on:', failure))
  }
  // Only a refusal is handled here. Success arrives as an event in the `followSignIn` call that
  // `start` is still awaiting.
  const submit = async (code: string) => {
    await submitCode(code).catch((failure: unknown) => {
      if (attempt && !attempt.controller.signal.aborted) onAttempt({ ...attempt, error: errorWords(failure) })
    })
  }

  // The error is tested first, since `submit` keeps the prompt beside it.
  const step = () => {
    if (error !== undefined) return <SignInFailed error={error} onRetry={cancel} />
    if (!prompt) return <WaitForBrowser onCancel={cancel} />
    if ('userCode' in prompt) return <ConfirmCode prompt={prompt} onCancel={cancel} />
    return <PasteCode prompt={prompt} onSubmit={submit} onCancel={cancel} />
  }
  // Stands after all the hooks, because React needs the same hooks in the same order at each
  // render.
  if (!takesSignIns(vendor)) {
    return (
      <div className="form-row">
        <span />
        <p>{reason('signInUnused', { provider: vendor?.name })}</p>
      </div>
    )
  }
  return (
    <div className="form-row">
      <span />
      <div>
        <p className="form-line">
          {t('oauth.loginPrompt')}
          <Button
            ref={button}
            className="min-w-42"
            variant={attempt ? 'secondary' : 'primary'}
            busy={isUnderWay(attempt)}
            busyText={t('oauth.waiting')}
            onClick={() => void start()}
          >
            {t('oauth.loginButton')}
          </Button>
        </p>
        {attempt && (
          <section
            className={classes('sign-in', error !== undefined && 'sign-in-failed')}
            aria-live={error === undefined ? 'polite' : undefined}
            role={error === undefined ? undefined : 'alert'}
          >
            {step()}
          </section>
        )}
      </div>
    </div>
  )
}

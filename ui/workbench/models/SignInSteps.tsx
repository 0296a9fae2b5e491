/*
 * Draws the stages of a sign-in: waiting, confirming a code, pasting a code, and failure.
 * `ProviderSignIn` picks one of them from its attempt, and they report back only through the
 * callbacks they are given. The pasted text and its busy state are the only state kept here, so
 * they are lost when the stage changes. Stages that ask the user to act put the focus on their
 * first useful control, because the control used before may have left the page.
 */
import type { SignInPrompt } from '#contract/providers'
import { CircleAlert, Copy, ExternalLink } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Button, IconButton } from '../../base/components/Button'
import { Input } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { useBusy } from '../../base/components/use-busy'
import { WaitingLine } from '../../base/components/Waiting'
import { copyText } from '../../base/host/copy-text'
import { tellOutcome } from '../../base/tell-outcome'

/**
 * Both types are picked out of the union by shape. `ProviderSignIn` sends a prompt with a
 * `userCode` to `ConfirmCode` and any other to `PasteCode`, so a further kind of prompt needs a
 * branch there.
 */
type CodePrompt = Extract<SignInPrompt, { userCode: string }>
type PastePrompt = Extract<SignInPrompt, { mode: 'manual' }>

/**
 * `explanation` appears only when the prompt brings no message of its own.
 */
const PASTE_TEXTS = {
  title: 'Complete OpenAI Login',
  explanation: 'Open the authorization page, complete login, then paste the callback URL or code below.',
  openPage: 'Open Authorization Page',
  paste: 'Paste callback URL or code',
  submit: 'Submit Code',
}

/**
 * What the stages that can be cancelled have in common; `CancelRow` takes it too.
 */
interface Step {
  onCancel: () => void
}

/** Shown until the provider's page opens or a code arrives. The first sign-in to Google can take minutes to begin. */
export function WaitForBrowser({ onCancel }: Step) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders.oauth' })
  return (
    <div className="form-line">
      <WaitingLine>{t('requestingCode')}</WaitingLine>
      <Button variant="quiet" onClick={onCancel}>
        {t('cancel')}
      </Button>
    </div>
  )
}

/** The user copies a code and confirms it on the provider's page. */
export function ConfirmCode({ prompt, onCancel }: Step & { prompt: CodePrompt }) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders.oauth' })
  // The label for copying is in the default namespace, outside the `aiProviders.oauth` keys used
  // for the rest.
  const { t: tCommon } = useTranslation()
  const { verificationUri, userCode } = prompt
  return (
    <>
      <h3>{t('approveLogin')}</h3>
      <ol>
        {(['step1', 'step2', 'step3'] as const).map((step, index) => (
          <li key={step}>
            {index + 1}. {t(step)}
          </li>
        ))}
      </ol>
      <p className="user-code">
        {userCode}
        <IconButton
          ref={takeFocus}
          icon={Copy}
          label={tCommon('actions.copy')}
          onClick={() => void tellOutcome(copyText(userCode), t('codeCopied'))}
        />
      </p>
      <WaitingLine>{t('waitingApproval')}</WaitingLine>
      <CancelRow onCancel={onCancel}>
        <PageLink href={verificationUri}>{t('openLoginPage')}</PageLink>
      </CancelRow>
    </>
  )
}

/** When the browser can't come back to the application, the user pastes the address or the code. */
export function PasteCode({
  prompt,
  onSubmit,
  onCancel,
}: Step & { prompt: PastePrompt; onSubmit: (code: string) => Promise<void> }) {
  const [code, setCode] = useState('')
  const [submitting, submit] = useBusy()
  // The check is repeated here because Enter reaches `send` even when the button is disabled. Text
  // of spaces alone trims to an empty string and sends nothing; other text is handed on as typed,
  // with any spaces around it.
  const send = () => code.trim() && void submit(() => onSubmit(code))
  return (
    <>
      <h3>{PASTE_TEXTS.title}</h3>
      <p>{prompt.message || PASTE_TEXTS.explanation}</p>
      <div className="button-row">
        <PageLink takesFocus href={prompt.authorizationUrl}>
          {PASTE_TEXTS.openPage}
        </PageLink>
      </div>
      <Input
        aria-label={PASTE_TEXTS.paste}
        placeholder={PASTE_TEXTS.paste}
        value={code}
        onChange={event => setCode(event.target.value)}
        onKeyDown={event => {
          if (event.key !== 'Enter') return
          // Keeps Enter from also submitting a form that may surround the field.
          event.preventDefault()
          send()
        }}
      />
      <CancelRow onCancel={onCancel}>
        <Button variant="soft" busy={submitting} disabled={!code.trim()} onClick={send}>
          {PASTE_TEXTS.submit}
        </Button>
      </CancelRow>
    </>
  )
}

/**
 * Trying again doesn't start a sign-in by itself: `ProviderSignIn` passes its `cancel`, which
 * clears the attempt and returns the user to the login button.
 */
export function SignInFailed({ error, onRetry }: { error: string; onRetry: () => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders.oauth' })
  return (
    <>
      <h3>
        <CircleAlert className="icon" />
        {t('authFailed')}
      </h3>
      <p>{error}</p>
      <div className="button-row">
        <Button ref={takeFocus} variant="secondary" onClick={onRetry}>
          {t('tryAgain')}
        </Button>
      </div>
    </>
  )
}

/**
 * The stage's own action comes first and the quiet cancel button after it.
 */
function CancelRow({ onCancel, children }: Step & { children: ReactNode }) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders.oauth' })
  return (
    <div className="button-row">
      {children}
      <Button variant="quiet" onClick={onCancel}>
        {t('cancel')}
      </Button>
    </div>
  )
}

/** A link that opens in the system's browser. */
const PageLink = ({
  href,
  takesFocus,
  children,
}: {
  href: string
  /**
   * Set for `PasteCode`, where opening the page is the first thing to do. In `ConfirmCode` the
   * copy button takes the focus, so the link there must not ask for it as well.
   */
  takesFocus?: boolean
  children: string
}) => (
  <a
    ref={takesFocus ? takeFocus : undefined}
    href={href}
    target="_blank"
    rel="noreferrer"
    className="button button-primary"
  >
    <ExternalLink className="icon" />
    {children}
  </a>
)

import { isSameMailServer, MAIL_PROVIDER_IDS } from '#contract/mail-assistant'
import { Check, CircleQuestionMark, Save } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button, IconButton } from '../../base/components/Button'
import { Field, Input } from '../../base/components/Input'
import { Column } from '../../base/components/Page'
import { PickerField } from '../../base/components/Picker'
import { takeFocus } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { CheckResults } from './CheckResults'
import { CodeGuide } from './CodeGuide'
import { DependencyPanel } from './DependencyPanel'
import { useMailAssistantStore } from './mail-assistant-store'
import { saveMailbox, checkSavedMailbox } from './mailbox-actions'
import { changesWithEmail, changesWithProvider, formOf, updateOf, type MailboxForm } from './mailbox-form'
import { findMailboxPreset, presetTexts } from './mailbox-presets'
import { ServerSettings } from './ServerSettings'

/** Connects the mailbox, or changes how it is connected. */
export function MailboxSetUp({ onDone }: { onDone: () => void }) {
  const { t } = useTranslation('mail')
  const { configStatus, dependencyStatus, saving, testingImap, testingSmtp } = useMailAssistantStore()
  /** The settings that the user has changed and not saved yet. */
  const [changed, setChanged] = useState<Partial<MailboxForm>>({})
  const form = { ...formOf(configStatus), ...changed }
  const change = (changes: Partial<MailboxForm>) => setChanged({ ...changed, ...changes })
  const bind = (key: keyof MailboxForm, tidy = (typed: string) => typed) => ({
    value: form[key],
    ...tidyWords(tidy, typed => change({ [key]: typed })),
  })

  const preset = findMailboxPreset(form.provider)
  const textOf = presetTexts(form.provider, t)
  /** Undefined until the user opens or closes the guide: it is then open for providers with an authorisation code. */
  const [showsGuide, setShowsGuide] = useState<boolean>()
  const isGuideOpen = showsGuide ?? preset.hasAuthCode

  // A stored password belongs to its server, and isn't kept for another one.
  const stored = configStatus?.config
  const hasImapPass = stored?.IMAP_PASS_CONFIGURED && isSameMailServer(form.imapHost, stored.IMAP_HOST)
  const hasSmtpPass = stored?.SMTP_PASS_CONFIGURED && isSameMailServer(form.smtpHost, stored.SMTP_HOST)
  const password = (label: string, key: 'imapPass' | 'smtpPass', isKept: boolean | undefined) => (
    <Field label={label}>
      <Input
        type="password"
        placeholder={t(isKept ? 'setUp.passKept' : 'setUp.passPlaceholder')}
        {...bind(key)}
      />
    </Field>
  )

  const save = async () => {
    const saved = await saveMailbox(updateOf(form, configStatus))
    if (!saved) return false
    // What the user has typed during the saving stays.
    setChanged(now => (now === changed ? {} : now))
    if (saved.configured) onDone()
    return true
  }
  const saveAndVerify = async () => {
    if (await save()) await checkSavedMailbox()
  }

  return (
    <form
      onSubmit={event => {
        event.preventDefault()
        void saveAndVerify()
      }}
    >
      <Column className="mail-form">
        <div>
          <h2 className="section-title">{t('setUp.title')}</h2>
          <p className="muted">{t('setUp.subtitle')}</p>
        </div>
        <DependencyPanel />
        <div>
          <div className="field-grid">
            <PickerField
              label={t('setUp.provider')}
              placeholder={t('choose')}
              value={form.provider}
              options={MAIL_PROVIDER_IDS.map(id => ({ value: id, label: presetTexts(id, t)('label') }))}
              onChange={provider => {
                change(changesWithProvider(provider, form.email))
                setShowsGuide(undefined)
              }}
            />
            <Field label={t('setUp.address')}>
              <Input
                ref={form.email ? undefined : takeFocus}
                inputMode="email"
                placeholder="name@example.com"
                value={form.email}
                {...tidyWords(halfWidth, email => change(changesWithEmail(email, form)))}
              />
            </Field>
          </div>
          <p className="help-line">
            {textOf('help')}
            <IconButton
              small
              icon={CircleQuestionMark}
              label={t(isGuideOpen ? 'setUp.hideGuide' : 'setUp.showGuide')}
              aria-expanded={isGuideOpen}
              onClick={() => setShowsGuide(!isGuideOpen)}
            />
          </p>
        </div>
        {isGuideOpen && (
          <CodeGuide links={preset.links} textOf={textOf} onClose={() => setShowsGuide(false)} />
        )}
        {preset.hasAuthCode ? (
          <section>
            <h3 className="section-title">{t('setUp.codeTitle')}</h3>
            <p className="muted">{t('setUp.codeText')}</p>
            <Field label={t('setUp.code')} hint={t('setUp.codeHint')}>
              <Input
                type="password"
                placeholder={t(hasImapPass || hasSmtpPass ? 'setUp.codeKept' : 'setUp.codePlaceholder')}
                {...bind('authCode')}
              />
            </Field>
          </section>
        ) : (
          <div className="field-grid">
            {password(t('setUp.imapPass'), 'imapPass', hasImapPass)}
            {password(t('setUp.smtpPass'), 'smtpPass', hasSmtpPass)}
          </div>
        )}
        <ServerSettings form={form} bind={bind} onChange={change} />
        <div className="button-row">
          <Button
            type="submit"
            icon={Check}
            busy={saving || testingImap || testingSmtp}
            disabled={!dependencyStatus?.installed}
          >
            {t('setUp.saveAndCheck')}
          </Button>
          {!preset.hasAuthCode && (
            <Button variant="secondary" icon={Save} busy={saving} onClick={() => void save()}>
              {t('setUp.save')}
            </Button>
          )}
          {configStatus?.configured && (
            <Button variant="quiet" onClick={onDone}>
              {t('setUp.backToTasks')}
            </Button>
          )}
        </div>
        <CheckResults />
      </Column>
    </form>
  )
}

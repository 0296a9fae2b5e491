import { isSameMailServer } from '#contract/mail-assistant'
import { Check, CircleQuestionMark, Save } from 'lucide-react'
import { useState, type ChangeEvent } from 'react'
import { Button, IconButton } from '../../base/components/Button'
import { Field, Input } from '../../base/components/Input'
import { Column } from '../../base/components/Page'
import { PickerField } from '../../base/components/Picker'
import { takeFocus } from '../../base/components/take-focus'
import { CheckResults } from './CheckResults'
import { CodeGuide } from './CodeGuide'
import { DependencyPanel } from './DependencyPanel'
import { useMailAssistantStore } from './mail-assistant-store'
import { saveMailbox, verifyMailbox } from './mailbox-actions'
import { changesWithEmail, changesWithProvider, formOf, updateOf, type MailboxForm } from './mailbox-form'
import { findMailboxPreset, MAILBOX_PROVIDERS } from './mailbox-presets'
import { ServerSettings } from './ServerSettings'

const KEPT = '已配置，留空表示保持不变'

/** Connects the mailbox, or changes how it is connected. */
export function MailboxSetUp({ onDone }: { onDone: () => void }) {
  const { configStatus, dependencyStatus, saving, testingImap, testingSmtp } = useMailAssistantStore()
  /** The settings that the user has changed and not saved yet. */
  const [changed, setChanged] = useState<Partial<MailboxForm>>({})
  const form = { ...formOf(configStatus), ...changed }
  const change = (changes: Partial<MailboxForm>) => setChanged({ ...changed, ...changes })
  const bind = (key: keyof MailboxForm) => ({
    value: form[key],
    onChange: (event: ChangeEvent<HTMLInputElement>) => change({ [key]: event.target.value }),
  })

  const preset = findMailboxPreset(form.provider)
  /** Undefined until the user opens or closes the guide: it is then open for providers with an authorisation code. */
  const [showsGuide, setShowsGuide] = useState<boolean>()
  const isGuideOpen = showsGuide ?? preset.hasAuthCode

  // A stored password belongs to its server, and isn't kept for another one.
  const stored = configStatus?.config
  const hasImapPass = stored?.IMAP_PASS_CONFIGURED && isSameMailServer(form.imapHost, stored.IMAP_HOST)
  const hasSmtpPass = stored?.SMTP_PASS_CONFIGURED && isSameMailServer(form.smtpHost, stored.SMTP_HOST)
  const password = (label: string, key: 'imapPass' | 'smtpPass', isKept: boolean | undefined) => (
    <Field label={label}>
      <Input type="password" placeholder={isKept ? KEPT : '输入授权码或应用专用密码'} {...bind(key)} />
    </Field>
  )

  const save = async () => {
    const saved = await saveMailbox(updateOf(form))
    if (!saved) return false
    // What the user has typed during the saving stays.
    setChanged(now => (now === changed ? {} : now))
    if (saved.configured) onDone()
    return true
  }
  const saveAndVerify = async () => {
    if (await save()) await verifyMailbox()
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
          <h2 className="section-title">连接你的邮箱</h2>
          <p className="muted">
            先完成邮箱连接配置，之后你就可以在这里统一进行写邮件、查未读、搜索和整理邮件。建议使用授权码或应用专用密码。
          </p>
        </div>
        <DependencyPanel />
        <div>
          <div className="field-grid">
            <PickerField
              label="邮箱服务商"
              placeholder="请选择"
              value={form.provider}
              options={MAILBOX_PROVIDERS}
              onChange={provider => {
                change(changesWithProvider(provider, form.email))
                setShowsGuide(undefined)
              }}
            />
            <Field label="邮箱地址">
              <Input
                ref={form.email ? undefined : takeFocus}
                inputMode="email"
                placeholder="name@example.com"
                value={form.email}
                onChange={event => change(changesWithEmail(event.target.value, form))}
              />
            </Field>
          </div>
          <p className="help-line">
            {preset.helpText}
            <IconButton
              small
              icon={CircleQuestionMark}
              label={isGuideOpen ? '收起授权码指南' : '展开授权码指南'}
              aria-expanded={isGuideOpen}
              onClick={() => setShowsGuide(!isGuideOpen)}
            />
          </p>
        </div>
        {isGuideOpen && <CodeGuide guide={preset.guide} onClose={() => setShowsGuide(false)} />}
        {preset.hasAuthCode ? (
          <section>
            <h3 className="section-title">一步完成授权码配置</h3>
            <p className="muted">
              先点上面的官方入口去生成授权码，复制回来后只需要在这里粘贴一次。Kelvane 会自动同时写入 IMAP 和
              SMTP，并在保存后立刻帮你验证收发。
            </p>
            <Field label="授权码" hint="这一份授权码会同时用于收信和发信，不需要重复填两次。">
              <Input
                type="password"
                placeholder={
                  hasImapPass || hasSmtpPass
                    ? `${KEPT}；重新粘贴会同时更新收信和发信`
                    : '粘贴从官方页面刚生成的授权码'
                }
                {...bind('authCode')}
              />
            </Field>
          </section>
        ) : (
          <div className="field-grid">
            {password('IMAP 授权码 / 密码', 'imapPass', hasImapPass)}
            {password('SMTP 授权码 / 密码', 'smtpPass', hasSmtpPass)}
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
            一键保存并验证
          </Button>
          {!preset.hasAuthCode && (
            <Button variant="secondary" icon={Save} busy={saving} onClick={() => void save()}>
              仅保存配置
            </Button>
          )}
          {configStatus?.configured && (
            <Button variant="quiet" onClick={onDone}>
              返回操作页
            </Button>
          )}
        </div>
        <CheckResults />
      </Column>
    </form>
  )
}

/*
 * Draws a card with ways into the mail assistant while the mail store's `sessionActive` is set.
 * The buttons for going back and for the tasks share `open`, which marks the navigation as a
 * return to the mail session. The closing button navigates nowhere: it clears the flag in the
 * store, and the card goes away through the subscription.
 */
import { ChevronRight, Inbox, Mail, Search, SquarePen, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Button, IconButton } from '../../base/components/Button'
import { useMailAssistantStore } from '../mail/mail-assistant-store'
import type { MailTaskKind } from '../mail/mail-prompts'

/** Tasks to begin. Their labels stand in the dictionary, below `mail`. */
const ACTIONS = [
  { key: 'compose', icon: SquarePen, label: 'banner.newTask' },
  { key: 'check-unread', icon: Mail, label: 'tasks.check-unread.label' },
  { key: 'search', icon: Search, label: 'tasks.search.label' },
  { key: 'triage', icon: Inbox, label: 'tasks.triage.label' },
] as const satisfies { key: MailTaskKind; icon: unknown; label: string }[]

/** Ways back to the mail assistant, for a user who has come from there. */
export function MailSessionBanner() {
  const { t } = useTranslation('mail')
  const navigate = useNavigate()
  const isActive = useMailAssistantStore(state => state.sessionActive)
  const { setSessionActive } = useMailAssistantStore.getState()
  // Without a query this leads to `/mail-assistant`; the task `triage` gives
  // `/mail-assistant?action=triage`. The keys need no escaping, being plain words and hyphens.
  const open = (query = '') =>
    void navigate(`/mail-assistant${query}`, { state: { returnToMailSession: true } })
  // Must stay below the hooks: React needs the same hooks in the same order at each drawing.
  if (!isActive) return null
  return (
    <section className="column card mail-session">
      <h2>{t('banner.title')}</h2>
      <p>{t('banner.text')}</p>
      <div className="button-row">
        <Button small variant="soft" onClick={() => open()}>
          {t('banner.back')}
          <ChevronRight className="icon" />
        </Button>
        {ACTIONS.map(({ key, icon, label }) => (
          <Button key={key} small variant="secondary" icon={icon} onClick={() => open(`?action=${key}`)}>
            {t(label)}
          </Button>
        ))}
      </div>
      <IconButton small icon={X} label={t('banner.close')} onClick={() => setSessionActive(false)} />
    </section>
  )
}

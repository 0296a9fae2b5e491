/*
 * Draws one button for each entry of `QUICK_ACTIONS`. An entry with a path leads to another page,
 * and its route state says that this is no return to a mail session; an entry without one hands
 * its translated query to `onPick` and navigates nowhere. Texts are looked up by the entry's key,
 * so a new entry needs its words in the dictionary.
 */
import { ChevronRight } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Column } from '../../base/components/Page'
import { QUICK_ACTIONS } from './quick-actions'

/** Stands in a talk without messages. `onPick` gets a text for the composer. */
export function ChatWelcome({ onPick }: { onPick: (text: string) => void }) {
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  return (
    <Column className="middle chat-welcome">
      <h2>{t('quickActions.heading')}</h2>
      {QUICK_ACTIONS.map(({ key, icon, path }) => (
        <button
          key={key}
          type="button"
          className="suggestion quick-action"
          onClick={() =>
            path
              ? void navigate(path, { state: { returnToMailSession: false } })
              : onPick(t(`quickActions.${key}.query`))
          }
        >
          <span aria-hidden>{icon}</span>
          <div>
            <b>{t(`quickActions.${key}.title`)}</b>
            <small>{t(`quickActions.${key}.description`)}</small>
          </div>
          <ChevronRight className="icon" />
        </button>
      ))}
    </Column>
  )
}

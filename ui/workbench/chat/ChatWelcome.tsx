import { ChevronRight } from 'lucide-react'
import { useNavigate } from 'react-router'
import { Column } from '../../base/components/Page'
import { QUICK_ACTIONS } from './quick-actions'

/** Stands in a talk without messages. `onPick` gets a text for the composer. */
export function ChatWelcome({ onPick }: { onPick: (text: string) => void }) {
  const navigate = useNavigate()
  return (
    <Column className="middle chat-welcome" lang="zh-CN">
      <h2>👏 你的工作好搭子</h2>
      {QUICK_ACTIONS.map(({ key, icon, title, description, query }) => (
        <button
          key={key}
          type="button"
          className="suggestion quick-action"
          onClick={() =>
            query
              ? onPick(query)
              : void navigate('/mail-assistant', { state: { returnToMailSession: false } })
          }
        >
          <span aria-hidden>{icon}</span>
          <div>
            <b>{title}</b>
            <small>{description}</small>
          </div>
          <ChevronRight className="icon" />
        </button>
      ))}
    </Column>
  )
}

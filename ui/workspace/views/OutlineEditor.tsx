import { useTranslation } from 'react-i18next'
import type { OutlineItem } from '#contract/meeting-workspace'
import { Checkbox } from '../../base/components/Toggles'

/** The sections of an outline. The user can choose and rename them, unless it is `readOnly`. */
export function OutlineEditor({
  outline,
  readOnly,
  onChange,
}: {
  outline: OutlineItem[]
  readOnly?: boolean
  onChange: (outline: OutlineItem[]) => void
}) {
  const { t } = useTranslation()
  if (readOnly)
    return (
      <ol className="numbered">
        {outline
          .filter(({ enabled }) => enabled)
          .map(({ id, title }) => (
            <li key={id}>{title.replace(SLIDE_NUMBER, '')}</li>
          ))}
      </ol>
    )
  const change = (changed: OutlineItem, patch: Partial<OutlineItem>) =>
    onChange(outline.map(item => (item === changed ? { ...item, ...patch } : item)))
  return (
    <ul className="outline-items">
      {outline.map(item => (
        <li key={item.id}>
          <Checkbox
            checked={item.enabled}
            aria-label={item.title}
            title={t(`meetingWorkspace.conversation.${item.enabled ? 'disable' : 'enable'}Section`)}
            onChange={enabled => change(item, { enabled })}
          />
          <input
            className="outline-title"
            aria-label={t('meetingWorkspace.conversation.sectionTitle')}
            value={item.title}
            onChange={event => change(item, { title: event.target.value })}
          />
        </li>
      ))}
    </ul>
  )
}

/** The number in "03 Risks", which is left out since the list has numbers of its own. */
const SLIDE_NUMBER = /^\d\d /

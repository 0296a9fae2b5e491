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
        {outline.map(
          ({ id, title, enabled }, index) => enabled && <li key={id}>{withoutNumber(title, index + 1)}</li>,
        )}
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

/** "Risks" for "03 Risks", the outline's third section: the list has numbers of its own. */
function withoutNumber(title: string, place: number): string {
  const number = `${String(place).padStart(2, '0')} `
  return title.startsWith(number) ? title.slice(number.length) : title
}

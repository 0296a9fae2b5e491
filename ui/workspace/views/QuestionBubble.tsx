import { AudioLines, Paperclip } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { Icon } from '../../base/components/icons'
import { wordLocale } from '../../base/i18n/user-locale'
import type { Thread } from './threads'

export function QuestionBubble({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { content, temporaryReference } = thread.message
  const { meetingNames = [], fileNames = [] } = temporaryReference ?? {}
  return (
    <div className="bubble">
      {content}
      {meetingNames.length + fileNames.length > 0 && (
        <dl className="references">
          <dt>{t('meetingWorkspace.references.title')}</dt>
          <References kind="meeting" icon={AudioLines} names={meetingNames} />
          <References kind="file" icon={Paperclip} names={fileNames} />
        </dl>
      )}
    </div>
  )
}

const SHOWN_NAMES = 2

/** The first names; the tooltip lists all. */
function References({ kind, icon: Sign, names }: { kind: 'meeting' | 'file'; icon: Icon; names: string[] }) {
  const { t } = useTranslation()
  if (names.length === 0) return null
  const list = new Intl.ListFormat(wordLocale(), { style: 'narrow' })
  const shown = list.format(names.slice(0, SHOWN_NAMES))
  const total = t(`meetingWorkspace.references.${kind}Count`, { count: names.length })
  return (
    <dd>
      <Sign className="icon" />
      {t(`meetingWorkspace.references.${kind}s`)}
      <span title={names.join('\n')}>{names.length > SHOWN_NAMES ? `${shown} · ${total}` : shown}</span>
    </dd>
  )
}

import { TriangleAlert, X } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { Button, IconButton } from '../../base/components/Button'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { selectMeeting } from '../../meetings/select-meeting'
import { citationNumber } from '../evidence'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { describeSource } from './describe-source'
import { useEscape } from './use-escape'

/** The drawer beside the conversation with the source of a sentence. It keeps its content while it slides out. */
export function EvidenceDrawer() {
  const active = useMeetingWorkspaceStore(state => state.activeCitation)
  return active && <Drawer active={active} />
}

function Drawer({ active }: { active: WorkspaceCitation }) {
  const { t } = useTranslation()
  const isOpen = useMeetingWorkspaceStore(state => state.evidenceOpen)
  const citations = useMeetingWorkspaceStore(state => state.citations)
  const { openEvidence, closeEvidence } = useMeetingWorkspaceStore.getState()
  const drawer = useDrawer(isOpen, closeEvidence)
  const place = citations.indexOf(active)
  const { heading, details } = describeSource(active, t)
  const { text, context, transcriptQuality: quality } = active
  return (
    <dialog
      ref={drawer}
      open={isOpen}
      tabIndex={-1}
      className="drawer"
      aria-label={t('meetingWorkspace.evidence.details')}
    >
      <div className="drawer-head">
        <div>
          <h2>{t('meetingWorkspace.evidence.details')}</h2>
          <p>
            {t('meetingWorkspace.evidence.position', {
              current: citationNumber(active, Math.max(0, place)),
              total: Math.max(1, citations.length),
            })}
          </p>
        </div>
        <IconButton icon={X} label={t('meetingWorkspace.evidence.close')} onClick={closeEvidence} />
      </div>
      <div className="drawer-body">
        <h3>{heading}</h3>
        {details && <p className="muted">{details}</p>}
        <blockquote className="quote">{text}</blockquote>
        {context && (
          <>
            <h4>{t('meetingWorkspace.evidence.context')}</h4>
            <p className="quote-context">{context}</p>
          </>
        )}
        {quality && quality !== 'high' && (
          <p className="quote-quality">
            <TriangleAlert className="icon" />
            {t('meetingWorkspace.evidence.qualityWarning', {
              quality: t(`meetingWorkspace.evidence.${quality === 'medium' ? 'medium' : 'low'}`),
            })}
          </p>
        )}
      </div>
      {citations.length > 1 && (
        <div className="source-numbers">
          {citations.map((citation, at) => {
            const number = citationNumber(citation, at)
            return (
              <button
                type="button"
                key={at}
                className="source-number"
                aria-label={t('meetingWorkspace.evidence.source', { number })}
                aria-current={at === place}
                onClick={() => openEvidence(citation, citations)}
              >
                [{number}]
              </button>
            )
          })}
        </div>
      )}
      {/* Whoever closes the drawer, or looks at another source, no longer waits for this one's meeting. */}
      <Origin key={isOpen ? active.meetingId : undefined} citation={active} />
    </dialog>
  )
}

/** The button that opens the source's meeting or web page. A file has none. */
function Origin({ citation }: { citation: WorkspaceCitation }) {
  const { t } = useTranslation()
  const navigate = useNavigate()
  const [isOpening, run] = useBusy()
  const life = useLifetime()
  const { kind } = describeSource(citation, t)
  if (kind === 'web' && citation.url)
    return (
      <a className="button button-secondary" href={citation.url} target="_blank" rel="noreferrer">
        {t('meetingWorkspace.evidence.openWeb')}
      </a>
    )
  if (kind !== 'meeting' || !citation.meetingId) return null
  const { meetingId } = citation
  const open = async () => {
    await selectMeeting(meetingId, life)
    if (life.aborted) return
    useMeetingWorkspaceStore.getState().closeEvidence()
    void navigate('/meetings')
  }
  return (
    <Button variant="secondary" busy={isOpening} onClick={() => void run(open)}>
      {t('meetingWorkspace.evidence.openMeeting')}
    </Button>
  )
}

/** Moves the keyboard into the open drawer, and back to where it was when the drawer closes. */
function useDrawer(isOpen: boolean, close: () => void) {
  const drawer = useEscape<HTMLDialogElement>(close)
  useEffect(() => {
    if (!isOpen) return undefined
    const before = document.activeElement
    drawer.current?.focus({ preventScroll: true })
    return () => {
      if (before instanceof HTMLElement) before.focus()
    }
  }, [drawer, isOpen])
  return drawer
}

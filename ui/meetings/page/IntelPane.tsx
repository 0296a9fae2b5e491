import { useMemo, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import { describeIntelError } from '../meeting-error-texts'
import type { IntelTab } from '../meeting-service'
import { parseMindMapJson } from '../mind-map/mind-map-nodes'
import { MindMapCanvas } from '../mind-map/MindMapCanvas'
import { MeetingSummaryView } from '../summary/MeetingSummaryView'
import {
  Analyzing,
  AnalyzingLine,
  Failed,
  FailedLine,
  PaneState,
  PaneText,
  StartButton,
  StateLine,
} from '../PaneState'

export function SummaryPane({ detail }: { detail: MeetingDetail }) {
  return (
    <IntelPane detail={detail} tab="summary">
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- else the keyboard jumps to the first link */}
      <div role="document" className="scroll" tabIndex={0}>
        <MeetingSummaryView markdown={detail.intel.summary.text} />
      </div>
    </IntelPane>
  )
}

export function MindMapPane({ detail }: { detail: MeetingDetail }) {
  return (
    <IntelPane detail={detail} tab="mindmap">
      <MindMap text={detail.intel.mindmap.text} />
    </IntelPane>
  )
}

function MindMap({ text }: { text: string }) {
  const { t } = useTranslation()
  const { nodes, error } = useMemo(() => parseMindMapJson(text, t), [text, t])
  if (!text.trim()) return <PaneText>{t('devices.ipc.meetingDetailMindMapEmpty')}</PaneText>
  // Each map has a canvas of its own, which gives it its first place.
  if (!error) return <MindMapCanvas key={text} nodes={nodes} />
  return (
    <div className="scroll">
      <div className="column grid grid-cols-1 gap-3 py-5">
        <p className="text-danger-text">{t('devices.ipc.parseFailed', { message: error })}</p>
        <pre className="code">{text}</pre>
      </div>
    </div>
  )
}

const TEXTS = {
  summary: {
    recording: 'devices.ipc.meetingDetailIntelPendingRecordingSummary',
    generate: 'devices.ipc.meetingDetailGetSummary',
  },
  mindmap: {
    recording: 'devices.ipc.meetingDetailIntelPendingRecordingMindmap',
    generate: 'devices.ipc.meetingDetailGetMindmap',
  },
}

/** Shows `children` once the cloud has made the tab's text; until then, how far it is or a button to order it. */
function IntelPane({ detail, tab, children }: { detail: MeetingDetail; tab: IntelTab; children: ReactNode }) {
  const { t } = useTranslation()
  const { pane, busy, missing, errorText } = detail.intel[tab]
  const start = { busy, missing, onClick: () => meetingDetailActions.generateIntel(tab) }
  switch (pane) {
    case 'recording':
      return <PaneText>{t(TEXTS[tab].recording)}</PaneText>
    case 'analyzing':
      return <Analyzing />
    case 'generate':
      return (
        <PaneState>
          <StartButton {...start}>{t(TEXTS[tab].generate)}</StartButton>
        </PaneState>
      )
    case 'failed':
      return <Failed name={tab} reason={describeIntelError(errorText, t)} {...start} />
    case 'content':
    case 'oldContent':
      return (
        <>
          {pane === 'oldContent' && (
            <StateLine>
              {busy ? (
                <AnalyzingLine />
              ) : (
                <FailedLine name={tab} reason={describeIntelError(errorText, t)} {...start} />
              )}
            </StateLine>
          )}
          {children}
        </>
      )
    case 'empty':
      return missing ? <PaneText>{t(missing)}</PaneText> : null
  }
}

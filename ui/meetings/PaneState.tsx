import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../base/components/Button'
import { RoundSign } from '../base/components/Card'
import { WaitingLine } from '../base/components/Waiting'

/** The middle of a tab that has no result to show. */
export const PaneState = ({ id, children }: { id?: string; children: ReactNode }) => (
  <div
    id={id}
    className="column grid flex-1 place-content-center justify-items-center gap-4 pb-16 text-center *:my-0"
  >
    {children}
  </div>
)

const Hint = ({ children }: { children: string }) => <p className="muted max-w-96 text-balance">{children}</p>

export const PaneText = ({ children }: { children: string }) => (
  <PaneState>
    <Hint>{children}</Hint>
  </PaneState>
)

/** Tells that the cloud is at work on the tab's result. */
export function AnalyzingLine({ id }: { id?: string }) {
  const { t } = useTranslation()
  return (
    <output>
      <WaitingLine id={id}>{t('devices.ipc.meetingDetailIntelPendingAnalyzing')}</WaitingLine>
    </output>
  )
}

export const Waiting = ({ children }: { children: string }) => (
  <PaneState>
    <WaitingLine>{children}</WaitingLine>
  </PaneState>
)

export const Analyzing = ({ id }: { id?: string }) => (
  <PaneState>
    <AnalyzingLine id={id} />
  </PaneState>
)

interface Start {
  onClick: () => void
  /** The button has been clicked, and the cloud has not answered yet. */
  busy: boolean
  /** The text that asks for what has to be chosen first. */
  missing?: string | undefined
}

export function StartButton({ children, missing, ...button }: Start & { id?: string; children: string }) {
  const { t } = useTranslation()
  return (
    <>
      <Button
        variant="soft"
        disabled={missing !== undefined}
        busyText={t('devices.ipc.starting')}
        {...button}
      >
        {children}
      </Button>
      {missing && <Hint>{t(missing)}</Hint>}
    </>
  )
}

/** A line beside an earlier text, which tells what has become of the new one. */
export const StateLine = ({ children }: { children: ReactNode }) => (
  <div className="column flex min-h-10 flex-none items-center gap-3">{children}</div>
)

/** For `StateLine`; what `Failed` says in the middle of an empty tab. */
export function FailedLine({ name, reason, ...retry }: Start & { name: string; reason?: string }) {
  const { t } = useTranslation()
  return (
    <>
      <p className="spacer text-danger-text">{reason ?? t('devices.ipc.meetingDetailResultFailed')}</p>
      <StartButton id={`meeting-retry-${name}`} {...retry}>
        {t('devices.ipc.meetingDetailRetry')}
      </StartButton>
    </>
  )
}

/** `name` is the job's: "transcription" has the button "meeting-retry-transcription". */
export function Failed({
  id,
  name,
  reason,
  ...retry
}: Start & { id?: string; name: string; reason?: string }) {
  const { t } = useTranslation()
  return (
    <PaneState id={id}>
      <RoundSign icon={CircleAlert} tone="danger" />
      <p className="text-danger-text">{reason ?? t('devices.ipc.meetingDetailResultFailed')}</p>
      <StartButton id={`meeting-retry-${name}`} {...retry}>
        {t('devices.ipc.meetingDetailRetry')}
      </StartButton>
    </PaneState>
  )
}

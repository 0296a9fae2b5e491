import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import { usePageShown } from '../use-page-shown'
import { formatPlaybackTime } from './format-playback-time'
import { openSound, type Sound, type SoundState } from './recording-sound'

/** How many seconds the keys of a slider jump. */
const KEY_JUMPS: Record<string, number> = {
  ArrowLeft: -5,
  ArrowDown: -5,
  ArrowRight: 5,
  ArrowUp: 5,
  PageDown: -60,
  PageUp: 60,
  Home: -Infinity,
  End: Infinity,
}

interface PlayerProps {
  /** Absent while it is looked up: the bar keeps its place. */
  recording?: RecordingPlaybackEntry | undefined
  /** Shown until the recording itself tells how long it is. */
  meetingSeconds?: number | undefined
  /** A hidden player goes on playing. */
  hidden?: boolean
}

/** Plays a meeting's recording. Another recording begins with a fresh player. */
export function MeetingRecordingPlaybackBar(props: PlayerProps) {
  const { recordingId, format, sampleRate } = props.recording ?? {}
  return <Player key={[recordingId, format, sampleRate, isEmpty(props.recording)].join()} {...props} />
}

const isEmpty = (recording?: RecordingPlaybackEntry) => (recording?.listDurationSec ?? 1) <= 0

function Player({ recording, meetingSeconds = 0, hidden }: PlayerProps) {
  const { t } = useTranslation()
  const { sound, status, playing, position, duration } = useSound(recording)
  /** Where the user has dragged the sound to, and whether it plays on from there. */
  const [drag, setDrag] = useState<{ to: number; wasPlaying: boolean } | null>(null)
  const shown = drag?.to ?? position
  const disabled = status !== 'ready'

  const startDrag = () => {
    setDrag({ to: position, wasPlaying: playing })
    sound.current?.pause()
  }
  const endDrag = (to: number) => {
    if (!drag) return
    sound.current?.seek(to)
    if (drag.wasPlaying) sound.current?.play()
    setDrag(null)
  }

  const Symbol = playing ? Pause : Play
  return (
    <div className={classes('column transport mb-5 flex-none', hidden && 'hidden')}>
      <button
        type="button"
        className="play-button"
        aria-label={t(playing ? 'devices.ipc.playbackPause' : 'devices.ipc.playbackPlay')}
        disabled={disabled && status !== 'error'}
        onClick={() => (playing ? sound.current?.pause() : sound.current?.play())}
      >
        {status === 'loading' && <span className="spinner spinner-late" />}
        <Symbol className="icon icon-solid" />
      </button>
      <time>{formatPlaybackTime(shown)}</time>
      <span className="track">
        <i style={{ width: `${duration && Math.round((shown / duration) * 1000) / 10}%` }} />
        <input
          type="range"
          aria-label={t('devices.ipc.playbackSeek')}
          className="absolute -inset-x-2 -inset-y-3 w-auto cursor-pointer opacity-0 disabled:cursor-default"
          disabled={disabled}
          min={0}
          max={duration}
          step={0.1}
          value={shown}
          aria-valuetext={formatPlaybackTime(shown)}
          onKeyDown={event => {
            const jump = KEY_JUMPS[event.key]
            if (!jump) return
            event.preventDefault()
            sound.current?.seek(Math.min(Math.max(0, position + jump), duration))
          }}
          onPointerDown={startDrag}
          onChange={event => drag && setDrag({ ...drag, to: event.target.valueAsNumber })}
          onPointerUp={() => endDrag(shown)}
          onPointerCancel={() => endDrag(position)}
        />
      </span>
      <time>{formatPlaybackTime(isEmpty(recording) ? 0 : duration || meetingSeconds)}</time>
    </div>
  )
}

function useSound(recording: RecordingPlaybackEntry | undefined) {
  const [state, setState] = useState<SoundState>({
    status: isEmpty(recording) ? 'idle' : 'loading',
    playing: false,
    position: 0,
    duration: 0,
  })
  const sound = useRef<Sound>(null)
  const isPageShown = usePageShown()

  // Runs once, since each recording has a player of its own.
  useEffect(() => {
    if (!recording || isEmpty(recording)) return
    const shown = new AbortController()
    const change = (next: Partial<SoundState>) => setState(before => ({ ...before, ...next }))
    sound.current = openSound(recording, shown.signal, change)
    return () => shown.abort()
    // oxlint-disable-next-line react/exhaustive-deps
  }, [])

  useEffect(() => {
    if (!isPageShown) sound.current?.pause()
  }, [isPageShown])
  return { sound, ...state }
}

import { RefreshCw } from 'lucide-react'
import { Tooltip } from './Tooltip'

/** A captcha's picture, or a spinner until it is loaded. A click asks for another one. */
export function CaptchaPicture({
  src,
  label,
  onRefresh,
}: {
  src: string
  label: string
  onRefresh: () => void
}) {
  return (
    <Tooltip label={label}>
      <button type="button" className="captcha" aria-label={label} onClick={onRefresh}>
        {src ? <img src={src} alt="" draggable={false} /> : <span className="spinner" />}
        <RefreshCw className="icon" />
      </button>
    </Tooltip>
  )
}

import { RefreshCw } from 'lucide-react'
import { Tooltip } from './Tooltip'

/** The picture of an image code; a click asks for another one. A spinner stands in its place until there is one. */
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

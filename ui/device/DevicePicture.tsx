import { useState, type ReactNode } from 'react'
import camera from '../base/pictures/camera.svg'

/** The product's picture, or `fallback` when the cloud names none or it can't be loaded. */
export function DevicePicture({
  url,
  className,
  fallback = <img src={camera} alt="" className={className} />,
}: {
  url: string | undefined
  className?: string
  fallback?: ReactNode
}) {
  const [broken, setBroken] = useState<string>()
  if (!url || url === broken) return fallback
  return <img src={url} alt="" className={className} onError={() => setBroken(url)} />
}

import { useEffect, useState } from 'react'

/** Aborted when the component is gone: what was begun for it alone is no longer wanted then. */
export function useLifetime(): AbortSignal {
  const [life] = useState(() => new AbortController())
  useEffect(() => () => life.abort(), [life])
  return life.signal
}

import { useEffect, useState } from 'react'

/** Aborted when the component is removed, to end whatever was begun for it alone. */
export function useLifetime(): AbortSignal {
  const [life] = useState(() => new AbortController())
  useEffect(() => () => life.abort(), [life])
  return life.signal
}

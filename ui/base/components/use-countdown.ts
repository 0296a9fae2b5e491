import { useEffect, useState } from 'react'

/** Seconds that fall by one each second until none are left, and the way to set them anew. */
export function useCountdown(start = 0): [number, (seconds: number) => void] {
  const [seconds, setSeconds] = useState(start)
  useEffect(() => {
    if (seconds <= 0) return
    const timer = setTimeout(() => setSeconds(seconds - 1), 1000)
    return () => clearTimeout(timer)
  }, [seconds])
  return [seconds, setSeconds]
}

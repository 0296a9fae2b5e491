import { useEffect, useState } from 'react'

/** Long enough for a screen reader to take the text up. Afterwards it must not be found a second time. */
const SHOWN_MS = 3000

/**
 * Has screen readers read an answer once, when it is complete: while it grows, it would be read letter by letter.
 * An answer that is there from the start isn't read.
 */
export function SpokenAnswer({ awaited, answer }: { awaited: boolean; answer: string | undefined }) {
  const [wasAwaited, setWasAwaited] = useState(awaited)
  const [spoken, setSpoken] = useState('')
  if (awaited !== wasAwaited) {
    setWasAwaited(awaited)
    setSpoken(awaited || !answer ? '' : withoutMarks(answer))
  }
  useEffect(() => {
    if (!spoken) return undefined
    const timer = setTimeout(() => setSpoken(''), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [spoken])
  return <output className="sr-only">{spoken}</output>
}

/** Removes the signs of Markdown, its "<br>" and the addresses of links, which would be read aloud. */
const withoutMarks = (text: string): string =>
  text.replaceAll(/\]\([^)]*\)|<br *\/?>/gi, ' ').replaceAll(/[*_`#|>[\]]+/g, ' ')

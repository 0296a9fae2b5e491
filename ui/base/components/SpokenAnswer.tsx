import { useEffect, useState } from 'react'

/** A screen reader has taken it up by then, and nobody who reads on meets it a second time. */
const SHOWN_MS = 3000

/**
 * Says an answer to a screen reader once, as soon as nothing more is awaited: read while it grows, it would come
 * letter by letter. What is there from the start was heard before.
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

/** The signs of Markdown would be read aloud, and a link's address, too. */
const withoutMarks = (text: string): string =>
  text.replaceAll(/\]\([^)]*\)/g, ' ').replaceAll(/[*_`#|>[\]]+/g, ' ')

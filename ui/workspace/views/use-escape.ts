import { useEffect, useRef } from 'react'

/** Closes an element with Escape, wherever in the element the keyboard is. */
export function useEscape<E extends HTMLElement>(close: () => void) {
  const element = useRef<E>(null)
  useEffect(() => {
    const panel = element.current
    const listen = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') close()
    }
    panel?.addEventListener('keydown', listen)
    return () => panel?.removeEventListener('keydown', listen)
  }, [close])
  return element
}

import { useEffect, useRef } from 'react'

/** Escape closes what has the keyboard, wherever in it the keyboard is. */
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

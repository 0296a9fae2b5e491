// oxlint-disable-next-line no-restricted-imports -- the one place that takes it from the library
import { toast as show, type ExternalToast } from 'sonner'
export type { ExternalToast }

const SHORTEST_ERROR_MS = 6000
const LONGEST_ERROR_MS = 60_000
const ERROR_MS_PER_LETTER = 60

const lengthOf = (text: unknown): number => (typeof text === 'string' ? text.length : 0)

/**
 * Errors stay until they can be read, since often nothing else tells them. They cover the page meanwhile, so they can
 * be closed. The same error again is no second toast.
 */
function error(message: Parameters<typeof show.error>[0], options?: ExternalToast): string | number {
  const letters = lengthOf(message) + lengthOf(options?.description)
  const duration = Math.min(Math.max(SHORTEST_ERROR_MS, letters * ERROR_MS_PER_LETTER), LONGEST_ERROR_MS)
  const id = typeof message === 'string' ? message : undefined
  return show.error(message, { id, duration, closeButton: true, ...options })
}

/** Shows the user a short message, which `AppToaster` draws. */
export const toast: typeof show = Object.assign((...call: Parameters<typeof show>) => show(...call), show, {
  error,
})

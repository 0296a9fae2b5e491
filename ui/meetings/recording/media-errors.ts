import { errorText } from '#contract/error-text'

/** "" for an error without a name. */
export function mediaErrorName(error: unknown): string {
  const name = (error as { name?: unknown } | null | undefined)?.name
  return typeof name === 'string' ? name : ''
}

export const isMicNotFoundError = (error: unknown): boolean =>
  mediaErrorName(error) === 'NotFoundError' || /(requested )?device not found/i.test(errorText(error))

/** Another program holds the microphone, or the system can't start it. */
export const isMicNotReadableError = (error: unknown): boolean =>
  mediaErrorName(error) === 'NotReadableError' ||
  /\bNotReadableError\b|Could not start audio source/i.test(errorText(error))

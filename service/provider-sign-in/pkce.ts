import { createHash, randomBytes } from 'node:crypto'

/** A text that nobody can guess. */
export const randomText = (): string => randomBytes(32).toString('base64url')

/**
 * A sign-in begins with the challenge and ends with the verifier. That proves to the provider that the same program did
 * both (RFC 7636, "S256").
 */
export function createPkce(): { verifier: string; challenge: string } {
  const verifier = randomText()
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') }
}

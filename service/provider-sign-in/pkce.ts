import { createHash, randomBytes } from 'node:crypto'

/** Nobody can guess it. */
export const randomText = (): string => randomBytes(32).toString('base64url')

/** Who shows the verifier at the end of a sign-in is the one who began it with the challenge (RFC 7636, "S256"). */
export function createPkce(): { verifier: string; challenge: string } {
  const verifier = randomText()
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') }
}

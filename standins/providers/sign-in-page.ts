import { createHash } from 'node:crypto'
import { Answer, Refusal, type Call } from './capability'

/** A sign-in that isn't finished: what the application sent when it began, and what the user has decided. */
export interface PendingSignIn {
  clientId: string
  /** Made from the verifier that the application sends at the end. */
  challenge: string
  redirectUri?: string
  decision?: 'approved' | 'declined'
}

export interface SignIns {
  /** The unfinished sign-ins by their codes. */
  pending: Map<string, PendingSignIn>
  /** The access tokens that were given out. */
  tokens: Set<string>
}

export const freshSignIns = (): SignIns => ({ pending: new Map(), tokens: new Set() })

export const htmlPage = (title: string, content: string) =>
  new Answer(
    200,
    { 'Content-Type': 'text/html; charset=utf-8' },
    `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  body { max-width: 26rem; margin: 20vh auto; padding: 0 1rem; font: 1rem/1.5 system-ui; }
  button { margin-right: .5rem; padding: .4rem 1.2rem; font: inherit; }
  code { overflow-wrap: anywhere; }
</style>
<h1>${title}</h1>
${content}
</html>`,
  )

/** A page with two buttons. It posts the user's decision to its own address. */
export const decisionPage = (provider: string, question: string) =>
  htmlPage(
    `Sign in to ${provider}`,
    `<p>${question}</p>
<form method="post">
  <button name="decision" value="approved">Approve</button>
  <button name="decision" value="declined">Decline</button>
</form>
<p><small>This page stands in for ${provider}.</small></p>`,
  )

/** The challenge that belongs to a verifier. */
export const challengeOf = (verifier: unknown): string =>
  createHash('sha256').update(String(verifier)).digest('base64url')

export const decisionIn = ({ body }: Call) => (body.decision === 'approved' ? 'approved' : 'declined')

export const invalidGrant = (description: string) =>
  new Refusal(400, { error: 'invalid_grant', error_description: description })

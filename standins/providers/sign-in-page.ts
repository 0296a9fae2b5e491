import { createHash } from 'node:crypto'
import { Answer, Refusal, type Call } from './capability'

/** What a provider was asked for when a sign-in began, and what the user has said to it. */
export interface PendingSignIn {
  clientId: string
  /** Of the verifier that the application shows in the end. */
  challenge: string
  redirectUri?: string
  decision?: 'approved' | 'declined'
}

export interface SignIns {
  /** By the codes that stand for them. */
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

/** Sends the user's decision to the address of the page itself. */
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

/** What the application shows when a sign-in begins, of the verifier that it keeps for the end. */
export const challengeOf = (verifier: unknown): string =>
  createHash('sha256').update(String(verifier)).digest('base64url')

export const decisionIn = ({ body }: Call) => (body.decision === 'approved' ? 'approved' : 'declined')

export const invalidGrant = (description: string) =>
  new Refusal(400, { error: 'invalid_grant', error_description: description })

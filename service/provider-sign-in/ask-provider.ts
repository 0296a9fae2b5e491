import { findObject, parseJsonObject, textOf, type JsonObject } from '../core/json-object'
import { reachHost } from '../core/reach-host'
import type { SignInContext } from './sign-in'

const ANSWER_LIMIT_MS = 30_000
const MAX_REASON_LENGTH = 300

interface Question extends RequestInit {
  headers?: Record<string, string>
  /** The fields of a form, which is sent as a POST request. */
  form?: Record<string, string>
}

export interface ProviderAnswer {
  ok: boolean
  status: number
  /** "403 Forbidden" */
  statusLine: string
  /** Why the provider refuses, in words for the user. */
  reason: string
  /** Undefined when the answer is no JSON object, but the sign-in page of a hotel's network, say. */
  fields: JsonObject | undefined
}

/** Sends a request to a provider. Raises when the answer takes longer than `ANSWER_LIMIT_MS`. */
export async function askProvider(
  url: string,
  { signal, fetch }: Pick<SignInContext, 'signal' | 'fetch'>,
  { form, headers, ...init }: Question = {},
): Promise<ProviderAnswer> {
  const ask = async (wanted: AbortSignal) => {
    const response = await fetch(url, {
      ...init,
      ...(form && { method: 'POST', body: encodeForm(form) }),
      headers: {
        Accept: 'application/json',
        ...(form && { 'Content-Type': 'application/x-www-form-urlencoded' }),
        ...headers,
      },
      signal: wanted,
    })
    const text = await response.text()
    const { ok, status } = response
    const statusLine = `${status} ${response.statusText}`.trim()
    const fields = parseJsonObject(text)
    return { ok, status, statusLine, reason: reasonIn(text, fields) || statusLine, fields }
  }
  return reachHost(url, ANSWER_LIMIT_MS, ask, signal)
}

/** Blanks become "%20": not every provider reads a plus sign as a blank. */
const encodeForm = (form: Record<string, string>) =>
  new URLSearchParams(form).toString().replaceAll('+', '%20')

/** Providers give the reason in one of these fields or as plain text. HTML says nothing to the user and is left out. */
function reasonIn(text: string, fields: JsonObject = {}): string {
  const { error, error_description: description } = fields
  const told = textOf(description) || textOf(findObject(error)?.message) || textOf(error)
  return (told || text.trim().replace(/^<.*/s, '')).slice(0, MAX_REASON_LENGTH)
}

import { errorText } from '#contract/error-text'
import { findObject, parseJsonObject, textOf, type JsonObject } from '../core/json-object'
import { startPatience } from '../core/patience'
import type { SignInContext } from './sign-in'

const ANSWER_LIMIT_MS = 30_000
const MAX_REASON_LENGTH = 300

interface Question extends RequestInit {
  headers?: Record<string, string>
  /** Makes it a POST request. */
  form?: Record<string, string>
}

export interface ProviderAnswer {
  ok: boolean
  status: number
  /** "403 Forbidden" */
  statusLine: string
  /** What a refusal tells the user. */
  reason: string
  /** Undefined when the answer is no JSON object, but a hotel's page, say. */
  fields: JsonObject | undefined
}

/** A server that keeps silent is given up. */
export async function askProvider(
  url: string,
  { signal, fetch }: Pick<SignInContext, 'signal' | 'fetch'>,
  { form, headers, ...init }: Question = {},
): Promise<ProviderAnswer> {
  const { host } = new URL(url)
  const patience = startPatience(ANSWER_LIMIT_MS, `${host} doesn't answer`)
  const wanted = AbortSignal.any([signal, patience.signal])
  try {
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
  } catch (cause) {
    wanted.throwIfAborted()
    throw new Error(`${host} can't be reached (${errorText(cause)})`, { cause })
  } finally {
    patience.end()
  }
}

/** Not every provider reads a plus sign as a blank. */
const encodeForm = (form: Record<string, string>) =>
  new URLSearchParams(form).toString().replaceAll('+', '%20')

/** Providers tell it in one of these fields, or in plain words. A page of HTML says nothing to the user. */
function reasonIn(text: string, fields: JsonObject = {}): string {
  const { error, error_description: description } = fields
  const told = textOf(description) || textOf(findObject(error)?.message) || textOf(error)
  return (told || text.trim().replace(/^<.*/s, '')).slice(0, MAX_REASON_LENGTH)
}

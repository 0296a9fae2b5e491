import type { KeyValidationResult } from '#contract/providers'
import { reasonText } from '#contract/reasons'
import { findObject, givenText } from '../core/json-object'

const REFUSALS = [
  'unauthorized',
  'forbidden',
  'access denied',
  'invalid api key',
  'api key invalid',
  'incorrect api key',
  'api key incorrect',
  'authentication failed',
  'auth failed',
  'invalid credential',
  'credential invalid',
  'invalid signature',
  'signature invalid',
  'invalid access token',
  'access token invalid',
  'invalid bearer token',
  'bearer token invalid',
  'access token expired',
]
const REFUSALS_IN_CODES = [...REFUSALS, 'invalid token', 'token invalid', 'token expired']
const CHINESE_REFUSALS = '鉴权失败|認証失敗|认证失败|無效密鑰|无效密钥|密钥无效|密鑰無效|憑證無效|凭证无效'

const MESSAGE = new RegExp(`\\b(${REFUSALS.join('|')})\\b|${CHINESE_REFUSALS}`, 'i')
/** Finds a refusal in codes such as "invalid_api_key" and "InvalidApiKey". */
const CODE = new RegExp(`\\b(${REFUSALS_IN_CODES.join('|').replaceAll(' ', '[_-]?')})\\b`, 'i')

export interface ProviderAnswer {
  status: number
  /** The answer's JSON; an empty object when it has none. */
  data: unknown
  /** The answer is a web page, not a provider's. */
  isPage: boolean
}

/** What an answer tells about the key that was sent along. */
export function classifyAuthResponse({ status, data, isPage }: ProviderAnswer): KeyValidationResult {
  // The page of a hotel's network, or of whoever blocks the provider.
  if (isPage && (isSuccess(status) || [400, 401, 403].includes(status)))
    return { valid: false, error: reasonText('No model provider answers at this address'), status }
  // A provider tells only callers with a good key to slow down (429).
  if (isSuccess(status) || status === 429) return { valid: true, status }
  const message = givenText(findObject(data, 'error')?.message) ?? givenText(findObject(data)?.message)
  if (status === 401) return refusal(reasonText('Invalid API key'), status)
  // The key may be good and only the user's country or network unwelcome.
  if (status === 403) return refusal(message ?? reasonText('Invalid API key'), status)
  const code = givenText(findObject(data, 'error')?.code) ?? givenText(findObject(data)?.code) ?? ''
  if (status === 400 && CODE.test(code))
    return refusal(message ?? reasonText('Invalid API key ({code})', { code }), status)
  if (status === 400 && message && MESSAGE.test(message)) return refusal(message, status)
  return { valid: false, error: message ?? `API error: ${status}`, status }
}

/** What the answer to a faulty request tells about the key: a provider that finds the fault has accepted the key. */
export function classifyProbeResponse(answer: ProviderAnswer): KeyValidationResult {
  const result = classifyAuthResponse(answer)
  const isAccepted = answer.status === 400 && !result.authFailure && !answer.isPage
  return isAccepted ? { valid: true, status: 400 } : result
}

const refusal = (error: string, status: number): KeyValidationResult => ({
  valid: false,
  error,
  authFailure: true,
  status,
})

const isSuccess = (status: number) => status >= 200 && status < 300

import type { KeyValidationResult } from '#contract/providers'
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
/** "invalid_api_key", "InvalidApiKey" … */
const CODE = new RegExp(`\\b(${REFUSALS_IN_CODES.join('|').replaceAll(' ', '[_-]?')})\\b`, 'i')

export interface ProviderAnswer {
  status: number
  /** Empty for an answer that is no JSON. */
  data: unknown
  /** A web page answers at this address, not a provider. */
  isPage: boolean
}

/** What an answer tells about the key that was sent along. */
export function classifyAuthResponse({ status, data, isPage }: ProviderAnswer): KeyValidationResult {
  if (isPage && isSuccess(status))
    return { valid: false, error: 'No model provider answers at this address', status }
  // Who is told to slow down has been let in.
  if (isSuccess(status) || status === 429) return { valid: true, status }
  if (status === 401 || status === 403) return refusal('Invalid API key', status)
  const message = givenText(findObject(data, 'error')?.message) ?? givenText(findObject(data)?.message)
  const code = givenText(findObject(data, 'error')?.code) ?? givenText(findObject(data)?.code) ?? ''
  if (status === 400 && CODE.test(code)) return refusal(message ?? `Invalid API key (${code})`, status)
  if (status === 400 && message && MESSAGE.test(message)) return refusal(message, status)
  return { valid: false, error: message ?? `API error: ${status}`, status }
}

/** As above, for a request that only a provider who accepts the key finds fault with. */
export function classifyProbeResponse(answer: ProviderAnswer): KeyValidationResult {
  const result = classifyAuthResponse(answer)
  return answer.status === 400 && !result.authFailure ? { valid: true, status: 400 } : result
}

const refusal = (error: string, status: number): KeyValidationResult => ({
  valid: false,
  error,
  authFailure: true,
  status,
})

const isSuccess = (status: number) => status >= 200 && status < 300

import type { AppErrorCode, AppRequest, AppResponse } from '#contract/app-request'
import { errorText } from '#contract/error-text'
import { handle } from '../core/request-channel'
import type { EnvelopeActions } from './operations'

export function registerUnifiedRequestHandlers(actions: EnvelopeActions): void {
  handle('app:request', request => answerAppRequest(request, actions))
}

/** Errors are answered, not thrown. After "UNSUPPORTED" the page tries the operation's own channel. */
export async function answerAppRequest(
  request: AppRequest | undefined,
  actions: EnvelopeActions,
): Promise<AppResponse> {
  const { id, module, action, payload } = request ?? ({} as Partial<AppRequest>)
  const fail = (code: AppErrorCode, message: string): AppResponse => ({
    id,
    ok: false,
    error: { code, message },
  })
  if (typeof module !== 'string' || typeof action !== 'string') {
    return fail('VALIDATION', 'Invalid app request format')
  }
  const run = actions.get(`${module}:${action}`)
  if (!run) return fail('UNSUPPORTED', `APP_REQUEST_UNSUPPORTED:${module}.${action}`)
  try {
    return { id, ok: true, data: await run(payload) }
  } catch (error) {
    return fail(mapAppErrorCode(error), errorText(error))
  }
}

function mapAppErrorCode(error: unknown): AppErrorCode {
  const text = errorText(error).toLowerCase()
  if (text.includes('timeout')) return 'TIMEOUT'
  if (/permission|denied|forbidden/.test(text)) return 'PERMISSION'
  if (text.includes('gateway')) return 'GATEWAY'
  if (/invalid|required/.test(text)) return 'VALIDATION'
  return 'INTERNAL'
}

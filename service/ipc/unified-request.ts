import type { AppErrorCode, AppRequest, AppResponse } from '#contract/app-request'
import { errorText } from '#contract/error-text'
import type { GatewayManager } from '../gateway/manager'
import { appActions } from './app'
import { powerActions } from '../desktop/keep-awake'
import { handle } from '../core/request-channel'
import { settingsActions } from './settings'
import type { Actions } from './unified-actions'

export function registerUnifiedRequestHandlers(gatewayManager: GatewayManager): void {
  const modules: Record<string, Actions> = {
    app: appActions,
    power: powerActions,
    settings: settingsActions(gatewayManager),
  }
  handle('app:request', request => answerAppRequest(request, modules))
}

/** Never fails: the page falls back to an action's own channel only when told "UNSUPPORTED". */
export async function answerAppRequest(
  request: AppRequest | undefined,
  modules: Record<string, Actions>,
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
  const actions = Object.hasOwn(modules, module) ? modules[module] : undefined
  const run = actions && Object.hasOwn(actions, action) ? actions[action] : undefined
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

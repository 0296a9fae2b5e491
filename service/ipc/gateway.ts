import { sendChatWithMedia } from '../gateway/chat-with-media'
import { getControlUi } from '../gateway/control-ui-url'
import { requestGatewayHttp } from '../gateway/gateway-http'
import { DEFAULT_RPC_TIMEOUT_MS } from '../gateway/manager'
import { logger } from '../core/logger'
import { handle } from '../core/request-channel'
import type { Doors } from './operations'
import { outcomeOf } from './outcome'

export function registerGatewayHandlers({ gatewayManager }: Pick<Doors, 'gatewayManager'>): void {
  handle('gateway:status', () => gatewayManager.getStatus())
  handle('gateway:isConnected', () => gatewayManager.isConnected())
  handle('gateway:start', () => outcomeOf(() => gatewayManager.start()))
  handle('gateway:stop', () => outcomeOf(() => gatewayManager.stop()))
  handle('gateway:restart', () =>
    outcomeOf(() => gatewayManager.restart('a request on gateway:restart', { persistent: false })),
  )
  handle('gateway:health', () => outcomeOf(() => gatewayManager.checkHealth()))
  handle('gateway:getControlUiUrl', () => outcomeOf(() => getControlUi(gatewayManager.getStatus())))
  handle('gateway:httpProxy', request => outcomeOf(() => requestGatewayHttp(gatewayManager, request)))
  handle('gateway:rpc', async (method, params, timeoutMs = DEFAULT_RPC_TIMEOUT_MS) => {
    const answer = await outcomeOf(async () => ({
      result: await gatewayManager.rpc(method, params, timeoutMs),
    }))
    if (!answer.success) {
      logger.warn(`[gateway:rpc] ${method} failed (timeoutMs=${timeoutMs}): ${answer.error}`)
    }
    return answer
  })
  handle('chat:sendWithMedia', message =>
    outcomeOf(async () => ({ result: await sendChatWithMedia(gatewayManager, message, '\n\n') })),
  )
}

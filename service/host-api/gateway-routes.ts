import type { ChatSendWithMediaRequest } from '#contract/gateway-requests'
import { sendChatWithMedia } from '../gateway/chat-with-media'
import { runOpenClawDoctor } from '../gateway/doctor-run'
import { getControlUi } from '../gateway/control-ui-url'
import { routeGroup } from './route-group'

/** The agent runtime's gateway, its doctor, and messages with files to an agent. */
export const handleGatewayRoutes = routeGroup({
  'GET /api/app/gateway-info': {
    private: async ({ services }) => {
      const { port, token } = await getControlUi(services.gatewayManager.getStatus())
      return { wsUrl: `ws://127.0.0.1:${port}/ws`, token, port }
    },
  },
  'POST /api/app/openclaw-doctor': async ({ services, readBody }) =>
    await runOpenClawDoctor((await readBody()).mode === 'fix' ? 'fix' : 'diagnose', services.gatewayManager),
  'GET /api/gateway/status': ({ services }) => services.gatewayManager.getStatus(),
  'GET /api/gateway/health': ({ services }) => services.gatewayManager.checkHealth(),
  'POST /api/gateway/start': async ({ services }) => {
    await services.gatewayManager.start()
    return { success: true }
  },
  'POST /api/gateway/stop': async ({ services }) => {
    await services.gatewayManager.stop()
    return { success: true }
  },
  'POST /api/gateway/restart': async ({ services }) => {
    await services.gatewayManager.restart('POST /api/gateway/restart', { persistent: false })
    return { success: true }
  },
  'GET /api/gateway/control-ui': {
    private: async ({ services }) => ({
      success: true,
      ...(await getControlUi(services.gatewayManager.getStatus())),
    }),
  },
  'POST /api/chat/send-with-media': async ({ services, readBody }) => {
    const message = (await readBody()) as unknown as ChatSendWithMediaRequest
    return { success: true, result: await sendChatWithMedia(services.gatewayManager, message, '\n') }
  },
})

import { handleAgentRoutes } from './agent-routes'
import { handleAppRoutes } from './app-routes'
import { handleAuthSessionRoutes } from './auth-session-routes'
import { handleChannelRoutes } from './channel-routes'
import { handleCronRoutes } from './cron-routes'
import { handleFileRoutes } from './file-routes'
import { refuseForeignOrigin } from './foreign-callers'
import { handleGatewayRoutes } from './gateway-routes'
import { handleHttpProxyRoutes } from './http-proxy-routes'
import { handleHttpStreamProxyRoutes } from './http-stream-proxy-routes'
import { handleLogRoutes } from './log-routes'
import { handleLegacyProviderRoutes } from './legacy-provider-routes'
import { handleMailAssistantRoutes } from './mail-assistant-routes'
import { handleProviderRoutes } from './provider-routes'
import type { RouteHandler } from './route-handler'
import { handleSessionRoutes } from './session-routes'
import { handleSettingsRoutes } from './settings-routes'
import { handleSignInRoutes } from './sign-in-routes'
import { handleSkillRoutes } from './skill-routes'
import { handleUsageRoutes } from './usage-routes'

/** Asked in this order until one answers the request. */
export const routeHandlers: RouteHandler[] = [
  handleAuthSessionRoutes,
  // All handlers below can also be called by our own pages directly, but by no foreign ones.
  refuseForeignOrigin,
  handleAppRoutes,
  handleGatewayRoutes,
  handleHttpProxyRoutes,
  handleHttpStreamProxyRoutes,
  handleSettingsRoutes,
  handleProviderRoutes,
  handleSignInRoutes,
  handleLegacyProviderRoutes,
  handleAgentRoutes,
  handleChannelRoutes,
  handleCronRoutes,
  handleMailAssistantRoutes,
  handleSkillRoutes,
  handleFileRoutes,
  handleSessionRoutes,
  handleLogRoutes,
  handleUsageRoutes,
]

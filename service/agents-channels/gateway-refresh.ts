import { lookUpChannel } from '#contract/messaging-channels'
import { logger } from '../core/logger'
import type { GatewayManager } from '../gateway/manager'
import { CHANNEL_FACTS } from './channel-facts'

export type Gateway = Pick<GatewayManager, 'getStatus' | 'debouncedReload' | 'debouncedRestart'>

/** Has the gateway take up a changed account. A stopped gateway does so when it starts. */
export function scheduleGatewayChannelSaveRefresh(
  gateway: Gateway,
  channelType: string,
  reason: string,
): void {
  const needsRestart = lookUpChannel(CHANNEL_FACTS, channelType)?.refresh === 'restart'
  if (needsRestart) scheduleGatewayChannelRestart(gateway, reason)
  else scheduleGatewayReload(gateway, reason)
}

export function scheduleGatewayReload(gateway: Gateway, reason: string): void {
  if (!isStopped(gateway, reason)) gateway.debouncedReload(reason)
}

export function scheduleGatewayChannelRestart(gateway: Gateway, reason: string): void {
  if (!isStopped(gateway, reason)) gateway.debouncedRestart(reason)
}

function isStopped(gateway: Gateway, reason: string): boolean {
  const stopped = gateway.getStatus().state === 'stopped'
  if (stopped) logger.info(`Gateway is stopped; skip immediate refresh after ${reason}`)
  return stopped
}

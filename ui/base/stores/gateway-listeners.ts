export interface GatewayNotification {
  method: string
  params?: unknown
}

export type ChannelStatus = 'connected' | 'connecting' | 'disconnected' | 'error'

/** What the stores that are built on the gateway hear from it. Each adds its listener once, when it is loaded. */
interface GatewayListener {
  chatMessage?(event: unknown): void
  /** An agent tells how its run goes on. */
  agentNotification?(notification: GatewayNotification): void
  /** Nothing more will come of what an agent is doing. `reason` is for the user. */
  interrupted?(reason: string): void
  channelStatus?(channelType: string, status: ChannelStatus): void
}

const listeners: GatewayListener[] = []
export const addGatewayListener = (own: GatewayListener): void => void listeners.push(own)

export const tellGatewayListeners = {
  chatMessage: (event: unknown) => listeners.forEach(one => one.chatMessage?.(event)),
  agentNotification: (notification: GatewayNotification) =>
    listeners.forEach(one => one.agentNotification?.(notification)),
  interrupted: (reason: string) => listeners.forEach(one => one.interrupted?.(reason)),
  channelStatus: (channelType: string, status: ChannelStatus) =>
    listeners.forEach(one => one.channelStatus?.(channelType, status)),
}

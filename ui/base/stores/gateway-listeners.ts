export interface GatewayNotification {
  method: string
  params?: unknown
}

export type ChannelStatus = 'connected' | 'connecting' | 'disconnected' | 'error'

/** What the gateway tells the stores that are built on it. Each store adds its listener once, when it is loaded. */
interface GatewayListener {
  chatMessage?(event: unknown): void
  /** An agent reports the progress of its run, or the gateway does so for it. */
  agentNotification?(notification: GatewayNotification): void
  /** The record of a talk with an agent has got another message. */
  messageStored?(payload: unknown): void
  /** The agents' running work is broken off, since the gateway has failed or stopped. `reason` is for the user. */
  interrupted?(reason: string): void
  channelStatus?(channelType: string, status: ChannelStatus): void
}

const listeners: GatewayListener[] = []
export const addGatewayListener = (own: GatewayListener): void => void listeners.push(own)

export const tellGatewayListeners = {
  chatMessage: (event: unknown) => listeners.forEach(one => one.chatMessage?.(event)),
  agentNotification: (notification: GatewayNotification) =>
    listeners.forEach(one => one.agentNotification?.(notification)),
  messageStored: (payload: unknown) => listeners.forEach(one => one.messageStored?.(payload)),
  interrupted: (reason: string) => listeners.forEach(one => one.interrupted?.(reason)),
  channelStatus: (channelType: string, status: ChannelStatus) =>
    listeners.forEach(one => one.channelStatus?.(channelType, status)),
}

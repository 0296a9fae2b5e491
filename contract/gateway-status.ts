/** The state of the agent runtime's gateway. */
export interface GatewayStatus {
  state: 'stopped' | 'starting' | 'running' | 'reconnecting' | 'error'
  port: number
  pid?: number
  connectedAt?: number
  uptime?: number
  error?: string
  reconnectAttempts?: number
}

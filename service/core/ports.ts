/** TCP ports on the loopback address. */
export const PORTS = {
  PENDRIX_HOST_API: 13210,
  OPENCLAW_GATEWAY: 18789,
} as const

/** TCP ports on the loopback address. */
export const PORTS = {
  PENDRIX_DEV: 5173,
  PENDRIX_GUI: 23333,
  PENDRIX_HOST_API: 13210,
  OPENCLAW_GATEWAY: 18789,
} as const

/** The port, unless the environment variable PENDRIX_PORT_<key> names another. */
export function getPort(key: keyof typeof PORTS, env: NodeJS.ProcessEnv = process.env): number {
  const port = Number.parseInt(env[`PENDRIX_PORT_${key}`] ?? '', 10)
  return Number.isNaN(port) ? PORTS[key] : port
}

import type { GatewayControlUi } from '#contract/gateway-requests'
import type { GatewayStatus } from '#contract/gateway-status'
import { getSetting } from '../core/settings'

export async function getControlUi({ port }: GatewayStatus): Promise<GatewayControlUi> {
  const token = await getSetting('gatewayToken')
  return { url: buildOpenClawControlUiUrl(port, token), port, token }
}

/** The gateway's own control page. The token stands in the fragment, which never travels to a server. */
export function buildOpenClawControlUiUrl(port: number, token: string): string {
  const url = new URL(`http://127.0.0.1:${port}/`)
  if (token.trim()) url.hash = new URLSearchParams({ token: token.trim() }).toString()
  return url.toString()
}

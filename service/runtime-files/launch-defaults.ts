import { editConfigForLaunch, includesOthers, type OpenClawConfig } from './openclaw-config'
import { listOf, objectAt } from '../core/json-object'

const WEEK_IN_MINUTES = 7 * 24 * 60

/** Tells the gateway the token of the application, and that the application's pages may connect. */
export async function syncGatewayTokenToConfig(token: string): Promise<void> {
  await editConfigForLaunch(config => {
    Object.assign(objectAt(config, 'gateway', 'auth'), { mode: 'token', token })
    const controlUi = objectAt(config, 'gateway', 'controlUi')
    const origins = listOf(controlUi.allowedOrigins)
    if (!origins.includes('file://')) {
      controlUi.allowedOrigins = [...origins.filter(origin => typeof origin === 'string'), 'file://']
    }
    // An earlier runtime that misses this section starts again at every change, whatever it is about.
    objectAt(config, 'gateway', 'tailscale')
    // In what looks like a container today's runtime would let in the whole network.
    if (!includesOthers(config, 'gateway')) objectAt(config, 'gateway').bind ??= 'loopback'
    ensureGatewayMode(config)
  })
}

export async function syncBrowserConfigToOpenClaw(): Promise<void> {
  await editConfigForLaunch(config => {
    const browser = objectAt(config, 'browser')
    browser.enabled ??= true
    browser.defaultProfile ??= 'openclaw'
  })
}

/** A conversation goes on for a week, unless the user has rules of their own. */
export async function syncSessionIdleMinutesToOpenClaw(): Promise<void> {
  await editConfigForLaunch(config => {
    const session = objectAt(config, 'session')
    if (['reset', 'resetByType', 'resetByChannel'].some(rule => Object.hasOwn(session, rule))) return
    // Earlier versions wrote the minutes into the session itself, where today's runtime refuses them.
    const { idleMinutes = WEEK_IN_MINUTES } = session
    delete session.idleMinutes
    session.reset = { mode: 'idle', idleMinutes }
  })
}

/** A talk stays until the user deletes it. Today's runtime would put it away a month after its last message. */
export async function keepOldTalks(): Promise<void> {
  await editConfigForLaunch(config => {
    if (!includesOthers(config, 'session')) objectAt(config, 'session').maintenance ??= { mode: 'warn' }
  })
}

/** The gateway runs on this computer, unless the user has chosen otherwise. */
export function ensureGatewayMode(config: OpenClawConfig): void {
  objectAt(config, 'gateway').mode ||= 'local'
}

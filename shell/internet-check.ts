import { get } from 'node:http'
import { json } from 'node:stream/consumers'
import './stand-in-names'

const STAND_IN = 'http://cloud.kelvane.test:13220/control/online'

/**
 * Replaces the real check, which asks hosts on the internet: here the cloud's stand-in says whether there is a
 * network. Without that stand-in the application talks to real services, and its network is taken to be up.
 */
export default function isOnline({ timeout = 5000 } = {}): Promise<boolean> {
  return new Promise(resolve => {
    // Node's `fetch` would hold the start up for 50 ms while it loads.
    get(STAND_IN, { signal: AbortSignal.timeout(timeout) }, reply => {
      json(reply).then(
        answer => resolve((answer as { online: boolean }).online),
        () => resolve(true),
      )
    }).on('error', () => resolve(true))
  })
}

import { randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

const HEADER = 'x-kelvane-own'
const secret = randomBytes(32).toString('hex')

/**
 * Marks a request to the local HTTP API as the application's own. Every program and user of this computer can
 * reach that API, but only this process knows the secret, a new one at each start.
 */
export const OWN_REQUEST_HEADERS: Readonly<Record<string, string>> = { [HEADER]: secret }

export const isOwnRequest = ({ headers }: IncomingMessage): boolean => headers[HEADER] === secret

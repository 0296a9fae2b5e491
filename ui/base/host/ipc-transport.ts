/*
 * Carries a request over the bridge and turns failures into API errors. Channels in the set below
 * go first as an envelope on `app:request`; if that is refused, the same arguments are sent again
 * on the operation's own channel. Other channels skip the envelope. An envelope that fails for
 * another reason ends the request.
 */
import type { AppErrorCode, AppRequest, AppResponse } from '#contract/app-request'
import type { RequestChannel } from '#contract/channels'
import { errorText } from '#contract/error-text'
import { ApiRequestError, toApiRequestError, type ApiErrorCode } from './api-error'

/** Operations that are first sent in the common envelope (`app:request`). A name consists of module and action. */
export const APP_REQUEST_CHANNELS: ReadonlySet<string> = new Set([
  'app:version',
  'app:name',
  'app:platform',
  'power:setKeepAwake',
  'settings:getAll',
  'settings:get',
  'settings:set',
  'settings:setMany',
  'settings:reset',
  'privacy:get',
  'privacy:set',
  'privacy:clear',
  'provider:list',
  'provider:get',
  'provider:getDefault',
  'provider:hasApiKey',
  'provider:getApiKey',
  'provider:validateKey',
  'provider:save',
  'provider:delete',
  'provider:setApiKey',
  'provider:updateWithKey',
  'provider:deleteApiKey',
  'provider:setDefault',
  'update:status',
  'update:version',
  'update:check',
  'update:download',
  'update:install',
  'update:setChannel',
  'update:setAutoDownload',
  'update:cancelAutoInstall',
  'cron:list',
  'cron:create',
  'cron:update',
  'cron:delete',
  'cron:toggle',
  'cron:trigger',
  'usage:recentTokenHistory',
])

export function buildAppRequest(channel: string, args: unknown[]): AppRequest {
  // 'provider:setApiKey' becomes module 'provider' and action 'setApiKey'. Anything after a second
  // colon is dropped.
  const [module = '', action = ''] = channel.split(':')
  const id = `${Date.now()}-${Math.random().toString(36).slice(2, 8)}`
  if (args.length === 0) return { id, module, action }
  // A single argument travels bare, several as an array: ['theme'] gives 'theme', while ['theme',
  // 'dark'] stays a list. Without arguments the payload key is absent.
  return { id, module, action, payload: args.length === 1 ? args[0] : args }
}

const CODE_OF_REPLY: Record<AppErrorCode, ApiErrorCode> = {
  TIMEOUT: 'TIMEOUT',
  PERMISSION: 'PERMISSION',
  GATEWAY: 'GATEWAY',
  VALIDATION: 'CONFIG',
  UNSUPPORTED: 'CHANNEL_UNAVAILABLE',
  INTERNAL: 'UNKNOWN',
}

/** The service process doesn't answer this operation in the envelope, or the bridge doesn't know the envelope. */
const isEnvelopeRefused = (message: string) =>
  message.includes('APP_REQUEST_UNSUPPORTED:') || message.includes('Invalid IPC channel: app:request')

type Invoke = (channel: string, ...args: unknown[]) => Promise<unknown>

/**
 * The typeof check keeps this from throwing a ReferenceError where there is no window.
 */
function bridgeInvoke(): Invoke | undefined {
  const ipc = typeof window === 'undefined' ? undefined : (window as Partial<Window>).bridge?.ipc
  return ipc && ((channel, ...args) => ipc.invoke(channel as RequestChannel, ...(args as never)))
}

/** One request to the service process, without retries. */
export async function invokeIpcChannel(channel: string, args: unknown[]): Promise<unknown> {
  const invoke = bridgeInvoke()
  const failure = (error: unknown, source: string) =>
    toApiRequestError(error, { transport: 'ipc', channel, source })
  if (!invoke) throw failure(new Error('The page has no bridge to the service process'), 'missing-bridge')

  if (APP_REQUEST_CHANNELS.has(channel)) {
    // Only errors other than a refusal arrive here. They aren't followed by a second send, which
    // could repeat an operation such as 'cron:create'.
    const reply = await invokeInEnvelope(invoke, channel, args).catch((error: unknown) => {
      throw failure(error, 'app:request')
    })
    // The result is wrapped in an object, so even a null or false result counts as an answer; only
    // undefined leads on to the legacy call.
    if (reply) return reply.data
  }
  try {
    return await invoke(channel, ...args)
  } catch (error) {
    throw failure(error, 'legacy-ipc')
  }
}

/** Returns undefined when the operation has to be sent on its own channel. */
async function invokeInEnvelope(
  invoke: Invoke,
  channel: string,
  args: unknown[],
): Promise<{ data: unknown } | undefined> {
  let reply: AppResponse
  try {
    reply = (await invoke('app:request', buildAppRequest(channel, args))) as AppResponse
  } catch (error) {
    // A refusal can come as a rejected call or, further down, as a reply that isn't ok. Both must
    // be recognised for the fallback to work.
    if (isEnvelopeRefused(errorText(error))) return undefined
    throw error
  }
  if (reply.ok) return { data: reply.data }
  const { code, message } = reply.error
  if (isEnvelopeRefused(message)) return undefined
  // The reply's code is translated here, for example VALIDATION to CONFIG, and the original error
  // goes along as the third argument.
  throw new ApiRequestError(message || 'Unified IPC request failed', CODE_OF_REPLY[code], reply.error)
}

/** A request on `app:request`, the channel of many small operations. A module and an action name the operation. */
export interface AppRequest {
  /** Chosen by the page. The answer repeats it. */
  id: string
  module: string
  action: string
  /** The operation's arguments: the only one as it is, several as an array, or an object with their names. */
  payload?: unknown
}

export type AppErrorCode = 'VALIDATION' | 'UNSUPPORTED' | 'TIMEOUT' | 'PERMISSION' | 'GATEWAY' | 'INTERNAL'

export type AppResponse =
  | { id?: string; ok: true; data?: unknown }
  | { id?: string; ok: false; error: { code: AppErrorCode; message: string } }

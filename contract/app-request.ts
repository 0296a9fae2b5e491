/** Many small operations share one channel: each is named by a module and an action. */
export interface AppRequest {
  /** Comes back with the answer. */
  id: string
  module: string
  action: string
  /** Nothing, the only argument, an array of arguments, or an object that names them. */
  payload?: unknown
}

export type AppErrorCode = 'VALIDATION' | 'UNSUPPORTED' | 'TIMEOUT' | 'PERMISSION' | 'GATEWAY' | 'INTERNAL'

export type AppResponse =
  | { id?: string; ok: true; data?: unknown }
  | { id?: string; ok: false; error: { code: AppErrorCode; message: string } }

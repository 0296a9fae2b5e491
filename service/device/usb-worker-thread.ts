import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { errorText } from '#contract/error-text'
import type { UsbNativeRequest, UsbNativeResult, UsbProbeResult } from '#contract/usb'
import { logger } from '../core/logger'

/** The time for one call of the kit's library. It begins when the thread is ready. */
const USB_NATIVE_INVOKE_TIMEOUT_MS = 2500
/** A thread may need many seconds to start, on a computer that has just started itself. */
const THREAD_START_TIMEOUT_MS = 30_000
/** A thread that was ended in a native call keeps about 9 MB until the call returns. */
const MOST_BLOCKED_THREADS = 2

type Op = UsbNativeRequest['op']

export interface WorkerData {
  resourcesPath: string | undefined
}
export type WorkerRequest = { id: number; op: Op } | { op: 'end' }
/** What the thread says first, as soon as it takes requests. */
export type WorkerReady = 'ready'
export type WorkerReply =
  | { id: number; ok: true; ms: number; result: UsbNativeResult }
  | { id: number; ok: false; ms: number; error: string }

interface Pending {
  op: Op
  begun: number
  timeoutMs: number
  timer?: NodeJS.Timeout
  resolve: (reply: WorkerReply) => void
}

type StartWorker = (script: string) => Pick<Worker, 'on' | 'postMessage'>
type Thread = ReturnType<StartWorker>

const startWorker: StartWorker = script => {
  // A thread doesn't know by itself where the installed application lies.
  const workerData: WorkerData = { resourcesPath: process.resourcesPath }
  return new Worker(script, { workerData, execArgv: [] })
}

export type UsbWorkerThread = ReturnType<typeof createUsbWorkerThread>

/** Sends requests to the one thread that calls the kit's library, and replaces it when it hangs. */
export function createUsbWorkerThread(start = startWorker) {
  const pending = new Map<number, Pending>()
  /** Threads that were asked to end during a call. Nothing can stop native code: they end when the call returns. */
  const blocked = new Set<Thread>()
  let current: Thread | undefined
  let isReady = false
  let lastId = 0

  function post(op: Op, timeoutMs = USB_NATIVE_INVOKE_TIMEOUT_MS): Promise<WorkerReply> {
    const id = ++lastId
    const begun = Date.now()
    if (blocked.size >= MOST_BLOCKED_THREADS)
      return Promise.resolve({ id, ok: false, ms: 0, error: timeoutText({ op, timeoutMs }) })

    return new Promise(resolve => {
      const request: Pending = { op, begun, timeoutMs, resolve }
      pending.set(id, request)
      try {
        current ??= launch()
        current.postMessage({ id, op } satisfies WorkerRequest)
        if (isReady) limitTime(id, request)
      } catch (error) {
        fail(id, errorText(error))
        destroy(`post-failed: ${errorText(error)}`)
      }
    })
  }

  function limitTime(id: number, request: Pending): void {
    const { op, begun, timeoutMs } = request
    request.timer = setTimeout(() => {
      const elapsedMs = Date.now() - begun
      logger.warn('[usb-native] 调用超时，终止 Worker', { id, op, timeoutMs, elapsedMs })
      fail(id, timeoutText(request))
      destroy(`timeout:${op}`, true)
    }, timeoutMs)
  }

  function launch(): Thread {
    const script = join(import.meta.dirname, 'usb-native-worker.js')
    logger.info('[usb-native] 启动 Worker', { script })
    const thread = start(script)
    isReady = false
    const startTimer = setTimeout(() => {
      if (thread === current) destroy('timeout:start')
    }, THREAD_START_TIMEOUT_MS)
    thread.on('message', (reply: WorkerReady | WorkerReply) => {
      if (reply === 'ready') {
        clearTimeout(startTimer)
        if (thread !== current) return
        isReady = true
        for (const [id, request] of pending) limitTime(id, request)
        return
      }
      const request = take(reply.id)
      if (!request) return // the reply came after the time limit
      logReply(reply, request)
      request.resolve(reply)
    })
    thread.on('error', error => {
      logger.warn('[usb-native] Worker error', { error: errorText(error) })
      if (thread === current) destroy(`worker-error: ${errorText(error)}`)
    })
    thread.on('exit', code => {
      clearTimeout(startTimer)
      blocked.delete(thread)
      if (thread === current) {
        current = undefined
        abortPending(`worker-exit:${code}`)
      }
      logger.info('[usb-native] Worker exit', { code })
    })
    return thread
  }

  /**
   * Asks the thread to end, and fails all waiting requests with the reason. `terminate` isn't used: if the thread was
   * just loading a native library, that would abort the whole process.
   */
  function destroy(reason: string, busy = pending.size > 0): void {
    const thread = current
    if (!thread) return
    current = undefined
    if (busy) blocked.add(thread)
    abortPending(reason)
    thread.postMessage({ op: 'end' } satisfies WorkerRequest)
  }

  function abortPending(reason: string): void {
    for (const [id, { op, begun }] of pending) {
      logger.warn('[usb-native] 请求被中止', { id, op, elapsedMs: Date.now() - begun, reason })
      fail(id, reason)
    }
  }

  function fail(id: number, error: string): void {
    const request = take(id)
    request?.resolve({ id, ok: false, ms: Date.now() - request.begun, error })
  }

  function take(id: number): Pending | undefined {
    const request = pending.get(id)
    clearTimeout(request?.timer)
    pending.delete(id)
    return request
  }

  return {
    post,
    destroy,
    /** Whether a thread is in a call that may never return. */
    isBlocked: () => blocked.size + pending.size > 0,
    waiting: () => [...pending.values()].map(({ op, begun }) => ({ op, elapsedMs: Date.now() - begun })),
  }
}

const timeoutText = ({ op, timeoutMs }: Pick<Pending, 'op' | 'timeoutMs'>) =>
  `usb-native timeout after ${timeoutMs}ms (${op})`

function logReply(reply: WorkerReply, { op, begun }: Pending): void {
  const { id, ms: workerMs } = reply
  const hostMs = Date.now() - begun
  if (!reply.ok) {
    logger.warn('[usb-native] Worker 返回', { id, op, ok: false, workerMs, hostMs, error: reply.error })
  } else if (op === 'probe') {
    const { exist, sn, nativePath } = reply.result as UsbProbeResult
    logger.info('[usb-native] Worker probe 返回', {
      id,
      workerMs,
      hostMs,
      exist,
      sn: sn || '(none)',
      nativePath: nativePath ?? '(none)',
    })
  }
}

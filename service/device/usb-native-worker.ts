/** Calls the meeting kit's library in a thread of its own, so that a call that hangs blocks nothing else. */
import { createRequire } from 'node:module'
import { parentPort, workerData } from 'node:worker_threads'
import { errorText } from '#contract/error-text'
import type { UsbNativeResult } from '#contract/usb'
import { findKitLibrary, isAttached, NO_TRIAD, readSerialNumber, readTriad } from '#kit/library'
import type { WorkerData, WorkerReady, WorkerReply, WorkerRequest } from './usb-worker-thread'

const { resourcesPath } = workerData as WorkerData
const library = findKitLibrary(
  { folder: import.meta.dirname, resourcesPath, require: createRequire(import.meta.url) },
  (name, reason) => `绑定 ${name} 失败: ${reason}`,
)

parentPort?.on('message', (request: WorkerRequest) => {
  if (request.op === 'end') return process.exit() // only this thread
  const { id, op } = request
  const begun = Date.now()
  const reply = (answer: { ok: true; result: UsbNativeResult } | { ok: false; error: string }) =>
    parentPort?.postMessage({ id, ms: Date.now() - begun, ...answer } satisfies WorkerReply)
  try {
    reply({ ok: true, result: answer(op) })
  } catch (error) {
    reply({ ok: false, error: errorText(error) })
  }
})

parentPort?.postMessage('ready' satisfies WorkerReady)

function answer(op: string): UsbNativeResult {
  switch (op) {
    case 'ping':
      return { ready: library !== undefined }
    case 'probe': {
      const exist = library !== undefined && isAttached(library.call)
      const sn = exist ? readSerialNumber(library.call).sn : ''
      return { exist, sn, nativePath: library?.path ?? null }
    }
    case 'readTriple':
      return library ? readTriad(library.call) : NO_TRIAD
    default:
      throw new Error(`unknown op: ${op}`)
  }
}

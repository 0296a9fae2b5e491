import { getHostApiOrigin } from '../host/host-api'
import type { Upload, UploadContent } from './upload-content'

/**
 * Has a worker encode and send what may be many megabytes: on the page it would take a second in which nothing else
 * goes on. The worker and its memory are gone afterwards.
 */
export async function relayUpload(
  request: Upload['request'],
  content: UploadContent,
  signal: AbortSignal,
): Promise<unknown> {
  const worker = new Worker(new URL('./upload-worker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason as Error))
      worker.onerror = ({ message }) => reject(new Error(message))
      worker.onmessage = ({ data }: MessageEvent<{ answer?: unknown; error?: string }>) =>
        data.error === undefined ? resolve(data.answer) : reject(new Error(data.error))
      worker.postMessage({ relay: `${getHostApiOrigin()}/api/http-proxy`, request, content } satisfies Upload)
    })
  } finally {
    worker.terminate()
  }
}

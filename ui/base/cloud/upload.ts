import { getHostApiOrigin } from '../host/host-api'
import type { Upload, UploadContent } from './upload-content'

/**
 * Lets a worker encode and send the content, since many megabytes would block the page for a second.
 * The worker ends afterwards, which frees its memory.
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

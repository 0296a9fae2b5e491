import { apiRequest } from '../../base/host/api-request'

export class EmptyBlobDownloadError extends Error {
  override readonly name = 'EmptyBlobDownloadError'
  constructor(fileName?: string) {
    super(fileName ? `下载文件为空：${fileName}` : '下载文件为空')
  }
}

/** The user closed the save dialog. */
export class BlobDownloadCancelledError extends Error {
  override readonly name = 'BlobDownloadCancelledError'
  constructor() {
    super('用户取消保存')
  }
}

export const isEmptyBlobDownloadError = (error: unknown): boolean => error instanceof EmptyBlobDownloadError
export const isBlobDownloadCancelledError = (error: unknown): boolean =>
  error instanceof BlobDownloadCancelledError

/** Saves the blob where the user says. */
export async function triggerBlobDownload(fileName: string, blob: Blob): Promise<void> {
  if (!(blob instanceof Blob) || blob.size === 0) {
    console.warn('[meeting-download] triggerBlobDownload 拒绝空文件', { fileName, blob })
    throw new EmptyBlobDownloadError(fileName)
  }
  const data = new Uint8Array(await blob.arrayBuffer())
  const result = await apiRequest('file:saveToDownloads', { fileName, data })
  if (result.canceled) throw new BlobDownloadCancelledError()
  if (!result.success) throw new Error(result.error || '保存下载文件失败')
}

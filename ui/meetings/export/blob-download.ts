import type { SaveResult } from '#contract/files'
import { apiRequest } from '../../base/host/api-request'
import { getTranslator } from '../../base/i18n/i18n'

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
  requireSaved(await apiRequest('file:saveToDownloads', { fileName, data }))
}

/** Raises what kept a file from being saved, in words for the user where there are any. */
export function requireSaved({ canceled, success, obstacle, error }: SaveResult): void {
  if (canceled) throw new BlobDownloadCancelledError()
  if (success) return
  throw new Error(
    obstacle ? getTranslator()(`devices.ipc.saveObstacle.${obstacle}`) : error || '保存下载文件失败',
  )
}

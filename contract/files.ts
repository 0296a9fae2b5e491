/** A copy of a file that the user has attached to a chat message; the agent runtime reads it from there. */
export interface StagedFile {
  id: string
  /** As the user knows it. */
  fileName: string
  mimeType: string
  /** Bytes. */
  fileSize: number
  stagedPath: string
  /** A data URL; null for everything but images. */
  preview: string | null
}

export interface StageBufferRequest {
  base64: string
  fileName: string
  mimeType: string
}

export interface ThumbnailRequest {
  filePath: string
  mimeType: string
}

export type Thumbnails = Record<string, Pick<StagedFile, 'preview' | 'fileSize'>>

export interface SaveImageRequest {
  defaultFileName: string
  mimeType?: string
  /** Where the image lies, or else what is in it. */
  filePath?: string
  base64?: string
}

export interface RemoteSaveRequest {
  url: string
  fileName: string
  headers: Record<string, string>
}

/** How saving a file through the system's dialog ended. */
export interface SaveResult {
  success: boolean
  savedPath?: string
  bytesWritten?: number
  /** The user has closed the dialog. */
  canceled?: boolean
  error?: string
  /** The cloud refused with this business code. */
  code?: number
}

/** A copy of a file that the user has attached to a chat message; the agent runtime reads it from there. */
export interface StagedFile {
  id: string
  /** The name of the user's own file. */
  fileName: string
  mimeType: string
  /** Bytes. */
  fileSize: number
  stagedPath: string
  /** A small picture as a data URL. Only images have one. */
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
  /** The image is given by its path or by its content, `base64`. */
  filePath?: string
  base64?: string
}

export interface RemoteSaveRequest {
  url: string
  fileName: string
  headers: Record<string, string>
}

/** What keeps a file from being written where the user wants it. */
export type SaveObstacle = 'noFolder' | 'diskFull' | 'noAccess'

/** How saving a file through the system's dialog ended. */
export interface SaveResult {
  success: boolean
  savedPath?: string
  bytesWritten?: number
  /** The user closed the dialog without saving. */
  canceled?: boolean
  error?: string
  obstacle?: SaveObstacle
  /** The error code in the cloud's answer, when the cloud refused the download. */
  code?: number
}

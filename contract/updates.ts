/** The progress of an update's download. */
export interface OtaDownloadProgress {
  /** Bytes that have arrived. */
  transferred: number
  /** The file's size in bytes; equal to `transferred` while the size is unknown. */
  total: number
  /** From 0 to 100, with a fraction; 0 while the size is unknown. */
  percent: number
  /** The average since the download began. */
  bytesPerSecond: number
  /** Always 0. */
  delta: number
}

/** The error of a download that was given up because no more data arrived. */
export const DOWNLOAD_TIMEOUT = 'DOWNLOAD_TIMEOUT'

/** The error of an installation whose package is missing: it has to be downloaded first, or again. */
export const NO_PACKAGE = 'No downloaded file found for installation'

export type OtaDownloadResult = (
  | { success: true; filePath: string }
  | {
      success: false
      /** `DOWNLOAD_TIMEOUT`, or a message for people. */
      error: string
    }
) & {
  /** The log file that holds the details. */
  logPath: string | null
}

/** The system and processor for which the running build was made. The computer itself may run others too. */
export interface SystemArchitectureInfo {
  success: true
  /** The cloud's name for `arch`. */
  architecture: 'ARM64' | 'X86_64'
  arch: string
  platform: string
  isRosetta: false
}

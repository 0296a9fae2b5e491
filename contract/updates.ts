/** How far the download of an update has come. */
export interface OtaDownloadProgress {
  /** Bytes that have arrived. */
  transferred: number
  /** As `transferred` while the size is unknown. */
  total: number
  /** From 0 to 100, with a fraction; 0 while the size is unknown. */
  percent: number
  /** On average since the start. */
  bytesPerSecond: number
  /** Always 0. */
  delta: number
}

/** The error of a download in which nothing more arrived. */
export const DOWNLOAD_TIMEOUT = 'DOWNLOAD_TIMEOUT'

/** The error of an installation without a package: it has to be downloaded first, or again. */
export const NO_PACKAGE = 'No downloaded file found for installation'

export type OtaDownloadResult = (
  | { success: true; filePath: string }
  | {
      success: false
      /** `DOWNLOAD_TIMEOUT`, or what went wrong. */
      error: string
    }
) & {
  /** The log that tells about it. */
  logPath: string | null
}

/** What the running build is made for, whatever the computer could run besides. */
export interface SystemArchitectureInfo {
  success: true
  /** As the cloud names it. */
  architecture: 'ARM64' | 'X86_64'
  arch: string
  platform: string
  isRosetta: false
}

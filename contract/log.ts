export type LogLevel = 'debug' | 'info' | 'warn' | 'error'

export interface LogFileInfo {
  name: string
  path: string
  /** Bytes. */
  size: number
  /** ISO time of the last change. */
  modified: string
}

/** A line that a page adds to the service process's log. */
export interface RendererLogEntry {
  level: LogLevel
  message: string
  context?: unknown
}

/** What the agent runtime's doctor has found, or mended. */
export interface DoctorRunResult {
  mode: 'diagnose' | 'fix'
  /** It ran to its end and found, or left, nothing wrong. */
  success: boolean
  /** Null when it didn't start or was ended. */
  exitCode: number | null
  stdout: string
  stderr: string
  command: string
  /** The folder it ran in. */
  cwd: string
  durationMs: number
  timedOut?: true
  /** Why there is no exit code. */
  error?: string
}

/** The outcome of the agent runtime's `doctor` command, which finds faults in its installation and can repair them. */
export interface DoctorRunResult {
  mode: 'diagnose' | 'fix'
  /** The command has ended, and nothing is wrong any more. */
  success: boolean
  /** Null when the command didn't start or was killed. */
  exitCode: number | null
  stdout: string
  stderr: string
  command: string
  /** The folder in which the command ran. */
  cwd: string
  durationMs: number
  timedOut?: true
  /** Why `exitCode` is null. */
  error?: string
}

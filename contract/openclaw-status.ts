/** Whether the agent runtime is installed, and where. */
export interface OpenClawStatus {
  packageExists: boolean
  isBuilt: boolean
  entryPath: string
  dir: string
  version?: string
}

/** What is installed of the agent runtime. */
export interface OpenClawStatus {
  packageExists: boolean
  isBuilt: boolean
  entryPath: string
  dir: string
  version?: string
}

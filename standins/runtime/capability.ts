/** What the agent runtime can do in one matter. The file itself stands in the list of capabilities. */
export interface Capability {
  /** By the first word of the command line. Each gets the rest of it and answers the exit code. */
  commands?: Record<string, (args: string[]) => number | Promise<number>>
}

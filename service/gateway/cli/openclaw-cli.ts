import { app } from 'electron'

/** Puts the runtime's command-line tool on the user's path; only an installed application does that. */
export async function autoInstallCliIfNeeded(_onInstalled?: (path: string) => void): Promise<void> {
  if (app.isPackaged) throw new Error("This version of Kelvane doesn't bring the command-line tool")
}

/** Lets the command-line tool write its completions. There is no tool to run yet. */
export function generateCompletionCache(): void {}

/** Adds the completions to the user's shell profile. There is no tool to run yet. */
export function installCompletionToProfile(): void {}

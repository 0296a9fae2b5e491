import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { errorText } from '#contract/error-text'
import { hasDesktop } from '../shell/operating-system'
import { fetchElectron, findElectron } from './electron'

interface Choice {
  /** Electron's program file. */
  electron?: string
  /** Why our own shell runs the application, if it does. */
  because: string
}

/**
 * Chooses Electron where it can be had; if there is a display, it is fetched. But a trial stays in the shell that has
 * shown its first window, "electron" or "own", as the file `note` says: neither can read the secrets of the other.
 */
export async function chooseShell(note: string): Promise<Choice> {
  const electron = findElectron()
  if (!electron && !hasDesktop) return { because: "Electron's program file isn't installed" }
  if (firstShell(note) === 'own') return { because: 'this trial began in it' }
  try {
    return { electron: electron ?? (await fetchElectron()), because: 'Electron has shown no window' }
  } catch (error) {
    return { because: `Electron can't be fetched (${errorText((error as Error).cause ?? error)})` }
  }
}

/** A trial without a note may be from before there were any. Our own shell has left its keychain there. */
function firstShell(note: string): string | undefined {
  if (existsSync(note)) return readFileSync(note, 'utf8')
  return existsSync(join(dirname(note), '.kelvane-shell', 'keychain')) ? 'own' : undefined
}

import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:net'
import { homedir } from 'node:os'
import { basename, join, resolve } from 'node:path'
import { PORTS } from '../service/core/ports'
import { runtimeStandIns } from './build'

const PORT = PORTS.OPENCLAW_GATEWAY

/**
 * Has the application run the agent runtime's stand-in. If a runtime is running already, the application starts without
 * any: it would end that process to free the port.
 */
export async function offerRuntime(home: string, isRunning: boolean): Promise<void> {
  Object.assign(process.env, runtimeStandIns)
  writeCommand(home)
  if ((await isFree(PORT)) && (await isFree(PORT, '127.0.0.1'))) {
    console.log('The mail assistant opens any mailbox with the code kelvane#trial.')
    return
  }
  const empty = resolve('dist-electron', 'no-runtime')
  mkdirSync(empty, { recursive: true })
  process.env['TERNWICK_REPO_ROOT'] = empty
  if (isRunning) return // the port is most likely held by that application's own runtime
  console.log(`Port ${PORT} is in use: the application starts without an agent runtime and leaves it alone.`)
}

/** The home folder of trials, until `moveHome` has moved there. */
export const trialHome = () => join(homedir(), '.kelvane-trial')

/**
 * Moves the home folder to one for trials, which later starts use again, so that a trial can't change the files of a real
 * agent runtime. It shows the user's own visible folders, where file dialogs begin and downloads go.
 */
export function moveHome(): string {
  const before = homedir()
  const home = trialHome()
  mkdirSync(home, { recursive: true })
  showFolders(home, before)
  // Some X displays ask for a key, which lies in the user's own home folder.
  process.env['XAUTHORITY'] ??= join(before, '.Xauthority')
  delete process.env['XDG_CONFIG_HOME']
  Object.assign(process.env, { HOME: home, USERPROFILE: home, APPDATA: join(home, 'AppData', 'Roaming') })
  return home
}

function showFolders(home: string, before: string): void {
  const isVisible = (name: string) => !name.startsWith('.')
  const isHere = (name: string) => existsSync(join(home, name))
  const show = (folder: string, name = basename(folder)) => symlinkSync(folder, join(home, name), 'junction')
  // Links of an earlier start to folders that are gone. Some versions of Node have an `rmSync` that leaves them there.
  for (const name of readdirSync(home)) if (isVisible(name) && !isHere(name)) unlinkSync(join(home, name))

  if (!isHere('Downloads')) {
    const downloads = findDownloads(before)
    try {
      mkdirSync(downloads, { recursive: true })
      show(downloads, 'Downloads')
    } catch {
      mkdirSync(join(home, 'Downloads')) // the user's own folder may lie on a disk that isn't there
    }
  }
  // On other systems the dialogs find the user's folders by themselves.
  if (process.platform !== 'linux') return
  for (const entry of readdirSync(before, { withFileTypes: true })) {
    const isFolder = entry.isDirectory() || entry.isSymbolicLink()
    if (isFolder && isVisible(entry.name) && !isHere(entry.name)) show(join(before, entry.name))
  }
}

/** The user's folder for downloads. On Linux it has a name in the user's language, which a file tells. */
function findDownloads(home: string): string {
  const names = join(process.env['XDG_CONFIG_HOME'] || join(home, '.config'), 'user-dirs.dirs')
  const told = existsSync(names) && /^XDG_DOWNLOAD_DIR="(.+)"$/m.exec(readFileSync(names, 'utf8'))?.[1]
  return told ? told.replace('$HOME', () => home) : join(home, 'Downloads')
}

/**
 * Writes the command that the settings offer for a terminal. It sets the trial's home folder, since without it the
 * stand-in would change the files of a real agent runtime.
 */
function writeCommand(home: string): void {
  const packages = join(runtimeStandIns.TERNWICK_REPO_ROOT, 'node_modules')
  const entry = join(packages, 'openclaw', 'openclaw.mjs')
  mkdirSync(join(packages, '.bin'), { recursive: true })
  const script = `#!/bin/sh\nHOME="${home}" exec node "${entry}" "$@"\n`
  writeFileSync(join(packages, '.bin', 'openclaw'), script, { mode: 0o755 })
  const batch = `@setlocal\r\n@set "USERPROFILE=${home}"\r\n@node "${entry}" %*\r\n`
  writeFileSync(join(packages, '.bin', 'openclaw.cmd'), batch)
}

/** Whether the application is running already, in this home folder or another. */
export const isApplicationRunning = async () => !(await isFree(PORTS.PENDRIX_HOST_API, '127.0.0.1'))

const isFree = (port: number, host?: string): Promise<boolean> =>
  new Promise(resolve => {
    const server = createServer()
      .once('error', () => resolve(false))
      .listen(port, host, () => server.close(() => resolve(true)))
  })

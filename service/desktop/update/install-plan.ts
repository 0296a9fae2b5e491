import { extname, posix } from 'node:path'

/** A program and its arguments. */
export type Command = readonly [program: string, ...args: string[]]

/** How a package is installed. */
export type InstallPlan =
  /** The application's bundle is unpacked into `folder` and put in the place of the installed one. */
  | { kind: 'bundle'; folder: string; unpack: Command; release?: Command }
  /** A tool of the system installs the package. */
  | { kind: 'tool'; install: Command; restart: Command; mayNeedHelp?: true }
  /** The package is the new program itself, and belongs at this path. */
  | { kind: 'program'; path: string }
  /** The installer may start only after the application has ended. */
  | { kind: 'after-exit'; install: Command }
  /** The system opens the package with the program that is meant for it. */
  | { kind: 'open' }

export interface Installed {
  platform: NodeJS.Platform
  /** This process's program file. */
  executable: string
  /** The AppImage that this process runs from. */
  appImage: string | undefined
}

/** `folder` is where a bundle can be unpacked; it doesn't exist yet. */
export function planInstallation(file: string, folder: string, installed: Installed): InstallPlan {
  const type = extname(file).toLowerCase()
  if (installed.platform === 'darwin') return planForMac(type, file, folder, installed.executable)
  if (installed.platform === 'win32') {
    const install: Command =
      type === '.msi'
        ? ['msiexec.exe', '/i', file, '/qn', '/norestart']
        : [file, '/S', '--updated', '--force-run']
    return { kind: 'after-exit', install }
  }
  const restart: Command = [installed.executable]
  if (type === '.deb') return { kind: 'tool', install: ['pkexec', 'dpkg', '-i', file], restart }
  if (type === '.rpm') return { kind: 'tool', install: ['pkexec', 'rpm', '-U', file], restart }
  return { kind: 'program', path: installed.appImage ?? file }
}

function planForMac(type: string, file: string, folder: string, executable: string): InstallPlan {
  if (type === '.zip') {
    return { kind: 'bundle', folder, unpack: ['unzip', '-q', '-o', file, '-d', folder] }
  }
  if (type === '.dmg') {
    return {
      kind: 'bundle',
      folder,
      unpack: ['hdiutil', 'attach', file, '-nobrowse', '-quiet', '-mountpoint', folder],
      release: ['hdiutil', 'detach', folder],
    }
  }
  if (type !== '.pkg') return { kind: 'open' }
  return {
    kind: 'tool',
    install: ['installer', '-pkg', file, '-target', '/', '-verbose'],
    restart: startBundle(bundleOf(executable)),
    mayNeedHelp: true,
  }
}

/** `-n` starts a new process: macOS may still take the old one for running, and would only try to show that. */
export const startBundle = (bundle: string): Command => ['open', '-n', bundle, '--args', '--relaunch']

/** Whether macOS runs a read-only copy of the program, since it doesn't trust it yet. Each start makes a new copy. */
export const isTranslocated = (path: string): boolean => path.includes('/AppTranslocation/')

/**
 * Where a new bundle belongs: in the place of the running one. From a mounted disk image, and from a copy that macOS has
 * made, it goes to the folder of programs.
 */
export function bundlePlace(executable: string, name: string, applications: string): string {
  const running = bundleOf(executable)
  const isElsewhere = running.startsWith('/Volumes/') || isTranslocated(running)
  return isElsewhere || !running.endsWith('.app') ? posix.join(applications, name) : running
}

const bundleOf = (executable: string) => executable.replace(/(?<=\.app)\/.*/, '')

/** How a bundle is copied to `fresh` and made ready to take the installed one's place. Only the copying has to succeed. */
export const planBundle = (bundle: string, fresh: string, installed: string) => ({
  copy: ['ditto', bundle, fresh] as Command,
  /** Without these commands macOS asks whether a program from the internet may run. */
  release: [
    ['xattr', '-rd', 'com.apple.quarantine', fresh],
    ['chmod', '-R', '755', fresh],
  ] as Command[],
  /** A locked folder can't be moved. */
  unlock: ['chflags', 'nouchg', installed] as Command,
})

// Runs one of the project's scripts. It is plain JavaScript, since it has to work before any package is installed.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = dirname(dirname(fileURLToPath(import.meta.url)))
process.chdir(root)

const [major, minor] = process.versions.node.split('.').map(Number)
// For the versions between, npm would silently leave out packages that the build needs.
const isSupported = major === 20 ? minor >= 19 : major === 22 ? minor >= 12 : major > 22
if (!isSupported) {
  console.error(`Kelvane needs Node.js 20 (from 20.19) or 22.12 and later; this is ${process.versions.node}.`)
  process.exit(1)
}

/** Compares the lockfile with npm's copy of the one from which the packages were installed. */
function packagesAreCurrent() {
  const installed = join(root, 'node_modules', '.package-lock.json')
  if (!existsSync(installed)) return false
  const wanted = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')).packages
  const present = JSON.parse(readFileSync(installed, 'utf8')).packages
  return Object.entries(wanted).every(
    ([path, entry]) => path === '' || entry.optional || present[path]?.version === entry.version,
  )
}

async function installPackages() {
  console.log('Installing packages, which needs the internet …')
  const npm = spawn('npm', ['ci'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    // Electron's program file is large. `npm start` fetches it where it can be used.
    env: { ...process.env, ELECTRON_SKIP_BINARY_DOWNLOAD: '1' },
  })
  // A signal may reach this script alone, and npm would first wait for its downloads, which takes minutes offline.
  const stop = () => {
    npm.kill('SIGKILL')
    process.exit(130)
  }
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP']
  for (const signal of signals) process.on(signal, stop)
  const [code] = await once(npm, 'exit')
  for (const signal of signals) process.off(signal, stop)
  if (code === 0) return
  console.error('Not all packages could be installed. The next try goes on from there.')
  process.exit(code ?? 1)
}

/**
 * Stops this script together with npm, which starts it through a shell. A signal kills the shell without reaching this
 * script, and the shell lives on when npm is killed, so both are watched.
 */
function stopWithNpm() {
  const starters = startersOf(process.ppid)
  setInterval(() => {
    if (startersOf(process.ppid) !== starters) process.kill(process.pid, 'SIGTERM')
  }, 1000).unref()
}

/** The ids of the parent process and, on Linux, of the shell's own parent if the parent is a shell. */
function startersOf(parent) {
  const status = `/proc/${parent}/stat`
  const behind = existsSync(status) && /\(sh\) \S (\d+)/.exec(readFileSync(status, 'utf8'))?.[1]
  return `${parent} ${behind}`
}

const [name, ...args] = process.argv.slice(2)
if (name === 'start') stopWithNpm()
if (!packagesAreCurrent()) await installPackages()

const { register } = await import('tsx/esm/api')
register()
const script = await import(`./${name}.ts`)
await script.default(args)

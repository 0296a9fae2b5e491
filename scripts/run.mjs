// Runs one of the project's scripts. It is plain JavaScript, since it has to work before any package is installed.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = dirname(dirname(fileURLToPath(import.meta.url)))
process.chdir(root)

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Kelvane needs Node.js 20.19 or later; this is ${process.versions.node}.`)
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

if (!packagesAreCurrent()) {
  console.log('Installing packages …')
  const npm = spawnSync('npm', ['ci'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    // Electron's program file is large. `npm start` fetches it where it can be used.
    env: { ...process.env, ELECTRON_SKIP_BINARY_DOWNLOAD: '1' },
  })
  if (npm.status !== 0) process.exit(npm.status ?? 1)
}

const [name, ...args] = process.argv.slice(2)
const { register } = await import('tsx/esm/api')
register()
const script = await import(`./${name}.ts`)
await script.default(args)

import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

/** Installers take along what lies in this folder's `node_modules`. */
const FOLDER = 'build/openclaw'

/** The version of the agent runtime with which the application was tried last. */
export const TODAYS_RUNTIME = '2026.9.6'

/** Without a version, npm takes the latest that says that it runs with the present Node.js, even an empty one. */
const PACKAGES = `openclaw@${TODAYS_RUNTIME} clawhub@0.23.3 baileys@7.0.0-rc14 qrcode-terminal@0.12.0`

/** For each package: a file of it that the application needs, and what can't be done without. */
const NEEDED = {
  openclaw: ['openclaw.mjs', 'no agent can start'],
  clawhub: ['bin/clawdhub.js', 'no skill can be found or installed'],
  baileys: ['package.json', 'WhatsApp can’t be connected'],
  'qrcode-terminal': ['package.json', 'WhatsApp can’t be connected'],
} as const

/** Tells what agents will miss in the installed application, and how to get it. Empty when nothing is missing. */
export function describeMissingPackages(folder = FOLDER): string {
  const missing = Object.entries(NEEDED).flatMap(([name, [file, lack]]) => {
    const place = join(folder, 'node_modules', name)
    return existsSync(join(place, file)) && hasOwnPackages(place) ? [] : `  ${name}: ${lack}`
  })
  if (missing.length === 0) return ''
  return `${FOLDER} lacks packages, or they lack their own:
${missing.join('\n')}
Delete that folder if it exists. Then, with Node.js 24 (from 24.16) or 26.1 and later:
  npm install --prefix ${FOLDER} --install-strategy=shallow ${PACKAGES}
With --os=win32 --cpu=x64, say, it fetches them for installers of another system.`
}

/** Packages that aren't in the folder of the one that needs them stay behind when it is copied. */
function hasOwnPackages(folder: string): boolean {
  const { dependencies = {} } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as {
    dependencies?: object
  }
  return Object.keys(dependencies).every(name => existsSync(join(folder, 'node_modules', name)))
}

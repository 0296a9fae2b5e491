import { readdirSync, readFileSync } from 'node:fs'
import { join, posix, sep } from 'node:path'

/** The top folders whose imports are checked, each with those that it may import, by an alias such as `#contract`. */
const MAY_IMPORT: Record<string, string[]> = {
  contract: [],
  kit: ['contract'],
  service: ['contract', 'kit'],
  bridge: ['contract', 'kit'],
  ui: ['contract'],
  shell: ['contract'],
  standins: ['contract'],
}

/** The contents of two top folders, from the ground up. Each entry may import only those before it. */
const FLOORS: Record<string, string[]> = {
  service: [
    'texts',
    'core',
    'runtime-files',
    'files',
    'chat-sessions',
    'account',
    'device',
    'meeting-hud',
    'desktop',
    'gateway',
    'skills',
    'agents-channels',
    'providers',
    'provider-sign-in',
    'scheduled-tasks',
    'token-usage',
    'mail-assistant',
    'provisioning',
    'services',
    'ipc',
    'host-api',
    'start',
  ],
  ui: ['base', 'device', 'meetings', 'workspace', 'workbench', 'pages', 'boot', 'main', 'gallery'],
}

/** Finds the paths of imported files: after `from` or `import`, in `import('…')`, and in a style sheet's `url(…)`. */
const IMPORTS =
  /(?:\b(?:from|import|require|glob|URL)\s*\(?\s*['"]|\burl\(['"]?)((?:\.\.?|#\w+)\/[^'"()\s]+)/g

/** A message for each import that goes against the order of the folders. */
export function findMisplacedImports(): string[] {
  return Object.keys(MAY_IMPORT).flatMap(top =>
    readdirSync(top, { recursive: true, encoding: 'utf8' })
      .filter(name => /\.(tsx?|css)$/.test(name))
      .flatMap(name => {
        const file = join(top, name)
        return misplacedImports(file.replaceAll(sep, '/'), readFileSync(file, 'utf8'))
      }),
  )
}

export function misplacedImports(file: string, source: string): string[] {
  return [...source.matchAll(IMPORTS)].flatMap(({ 1: path = '', index }) => {
    const advice = adviceFor(file, path)
    const line = source.slice(0, index).split('\n').length
    return advice ? [`${file}:${line} imports ${path}. ${advice}`] : []
  })
}

function adviceFor(file: string, path: string): string | undefined {
  const target = path.startsWith('#') ? path.slice(1) : posix.join(posix.dirname(file), path)
  const [top = '', entry = ''] = file.split('/')
  const [targetTop = '', targetEntry = ''] = target.split('/')
  if (top === targetTop) return adviceInside(top, entry, targetEntry)

  const allowed = MAY_IMPORT[top] ?? []
  if (allowed.includes(targetTop)) return path.startsWith('#') ? undefined : `Write #${target}.`
  // The service process's tests may use the stand-ins and our own shell.
  if (top === 'service' && file.endsWith('.test.ts')) return undefined
  return `Of the other folders ${top} may import ${allowed.join(' and ') || 'none'}: move what both need, or pass it in.`
}

function adviceInside(top: string, importer: string, imported: string): string | undefined {
  const floors = FLOORS[top]
  if (!floors) return undefined
  const floorOf = (entry: string) => floors.indexOf(entry.replace(/\.\w+$/, ''))
  const [from, to] = [floorOf(importer), floorOf(imported)]
  if (from === -1 || to === -1) return `Give both their places among the floors in scripts/import-order.ts.`
  return from < to
    ? `${top}/${importer} stands below ${top}/${imported}: move down what both need, or pass it in from above.`
    : undefined
}

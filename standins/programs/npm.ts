/**
 * Stands in for npm, with which the application installs the packages that a skill needs. It knows only the few
 * packages that lie beside it.
 */
import { cpSync, existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'

const PACKAGES = join(import.meta.dirname, 'packages')
/** An address of the outside services' stand-in. */
const REGISTRY = 'http://127.0.0.1:13230/registry/'

function fail(code: string, message: string): never {
  console.error(`npm error code ${code}\nnpm error ${message}`)
  process.exit(1)
}

/** The package and all that it needs. */
function withDependencies(name: string): string[] {
  const manifest = join(PACKAGES, name, 'package.json')
  if (!existsSync(manifest)) fail('E404', `'${name}@*' is not in this registry.`)
  const { dependencies = {} } = JSON.parse(readFileSync(manifest, 'utf8')) as { dependencies?: object }
  return [name, ...Object.keys(dependencies).flatMap(withDependencies)]
}

const { values, positionals } = parseArgs({
  strict: false,
  allowPositionals: true,
  options: { prefix: { type: 'string', default: '.' } },
})
const [command, ...args] = positionals
if (command === 'config' && args.join(' ') === 'get registry') {
  console.log(REGISTRY)
} else if (command === 'install') {
  const names = args.flatMap(withDependencies)
  for (const name of names) {
    cpSync(join(PACKAGES, name), join(String(values.prefix), 'node_modules', name), { recursive: true })
  }
  console.log(`added ${names.length} packages`)
} else {
  fail('EUSAGE', `Unknown command: "${command}"`)
}

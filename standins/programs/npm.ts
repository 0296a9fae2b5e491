/** The application has npm install what a skill needs. This one knows few packages, and they lie beside it. */
import { cpSync, existsSync } from 'node:fs'
import { join } from 'node:path'

const PACKAGES = join(import.meta.dirname, 'packages')

function fail(code: string, message: string): never {
  console.error(`npm error code ${code}\nnpm error ${message}`)
  process.exit(1)
}

const [command, ...args] = process.argv.slice(2)
const names = args.filter(arg => !arg.startsWith('--'))
if (command !== 'install') fail('EUSAGE', `Unknown command: "${command}"`)
for (const name of names) {
  if (!existsSync(join(PACKAGES, name))) fail('E404', `'${name}@*' is not in this registry.`)
}
for (const name of names) cpSync(join(PACKAGES, name), join('node_modules', name), { recursive: true })
console.log(`added ${names.length} packages`)

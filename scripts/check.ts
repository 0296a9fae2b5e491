import { existsSync, readdirSync } from 'node:fs'
import { run } from './programs'
import { findMisplacedImports } from './import-order'

/** Folders whose types are checked with settings of their own. */
const typedFolders = readdirSync('.').filter(folder => existsSync(`${folder}/tsconfig.json`))

/** Checks types, lint, format and the order of the folders, all at once. */
export default async function check(): Promise<void> {
  const results = await Promise.allSettled([
    run('oxfmt', ['--check']),
    run('oxlint', []),
    ...typedFolders.map(folder => run('tsc', ['-p', folder])),
    refuseMisplacedImports(),
  ])
  if (results.some(result => result.status === 'rejected')) process.exit(1)
}

async function refuseMisplacedImports(): Promise<void> {
  const misplaced = findMisplacedImports()
  if (misplaced.length === 0) return
  console.error(misplaced.join('\n'))
  throw new Error('Some imports go against the order of the folders')
}

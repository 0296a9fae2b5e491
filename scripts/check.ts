import { existsSync, readdirSync } from 'node:fs'
import { run } from './build'
import { findMisplacedImports } from './import-order'

/** A world is a folder whose code has type-check settings of its own. */
const worlds = readdirSync('.').filter(folder => existsSync(`${folder}/tsconfig.json`))

/** Types of every world, lint, format and the order of the folders, all at once. */
export default async function check(): Promise<void> {
  const results = await Promise.allSettled([
    run('oxfmt', ['--check']),
    run('oxlint', []),
    ...worlds.map(world => run('tsc', ['-p', world])),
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

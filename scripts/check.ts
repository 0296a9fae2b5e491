import { existsSync, readdirSync } from 'node:fs'
import { run } from './build'

/** A world is a folder whose code has type-check settings of its own. */
const worlds = readdirSync('.').filter(folder => existsSync(`${folder}/tsconfig.json`))

/** Types of every world, lint and format, all at once. */
export default async function check(): Promise<void> {
  const results = await Promise.allSettled([
    run('oxfmt', ['--check']),
    run('oxlint', []),
    ...worlds.map(world => run('tsc', ['-p', world])),
  ])
  if (results.some(result => result.status === 'rejected')) process.exit(1)
}

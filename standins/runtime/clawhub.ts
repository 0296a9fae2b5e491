#!/usr/bin/env node
/**
 * The command-line tool of the public skill registry. What the registry offers lies beside it, each skill in a folder.
 */
import { cpSync, existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { inRuntimeFolder, readRecord, writeRecord } from './runtime-folder'
import { readManuals, type Manual } from './skill-manual'

/**
 * Found from the place of this script, so the folder in which the command is called doesn't
 * matter.
 */
const REGISTRY = join(import.meta.dirname, '..', 'skills')
const LOCK = '.clawhub/lock.json'

type Lock = { version: 1; skills: Record<string, { version: string; installedAt: number }> }

const offered = readManuals(REGISTRY)
const readLock = () => readRecord<Lock>(LOCK, { version: 1, skills: {} })

/**
 * The return type `never` lets callers write `?? fail(…)` and go on with a value that is surely
 * there.
 */
function fail(message: string): never {
  console.error(`Error: ${message}`)
  process.exit(1)
}

function print(rows: string[], none: string): void {
  // No rows join to an empty string, which is falsy, so `none` is printed instead.
  console.log(rows.join('\n') || none)
}

/**
 * Each word must occur somewhere in the slug, name or description, in any case. Without an
 * argument the only word is empty and fits everything, so all skills are listed.
 */
function search(words: string): void {
  const fits = ({ slug, name, description }: Manual) =>
    words
      .split(/\s+/)
      .every(word => `${slug} ${name} ${description}`.toLowerCase().includes(word.toLowerCase()))
  // The score only reflects the place in the list: the first row shows 0.900, the second 0.899.
  const rows = offered
    .filter(fits)
    .map(
      ({ slug, version, description }, index) => `${slug}  v${version}  ${description}  (0.${900 - index})`,
    )
  print(rows, 'No skills found.')
}

function install(slug: string, force: boolean): void {
  // An unknown slug ends the process here, before any folder is touched.
  const skill = offered.find(one => one.slug === slug) ?? fail(`Skill not found: ${slug}`)
  const folder = inRuntimeFolder('skills', slug)
  if (existsSync(folder) && !force) fail(`Already installed: ${folder} (use --force)`)
  // Copying alone would leave behind files that the new copy no longer has.
  rmSync(folder, { recursive: true, force: true })
  cpSync(join(REGISTRY, slug), folder, { recursive: true })
  // Recorded after the copy, so a copy that throws leaves the lock as it was. Other skills keep
  // their entries.
  const lock = readLock()
  lock.skills[slug] = { version: skill.version, installedAt: Date.now() }
  writeRecord(LOCK, lock)
  console.log(`Installed ${slug}@${skill.version} -> ${folder}`)
}

const [command = '', argument = ''] = process.argv.slice(2)
switch (command) {
  case 'search':
    search(argument)
    break
  case 'explore':
    print(
      offered.map(({ slug, version, description }) => `${slug}  v${version}  3 days ago  ${description}`),
      '',
    )
    break
  case 'install':
    // `--force` counts anywhere, but the slug has to come right after the command.
    install(argument, process.argv.includes('--force'))
    break
  case 'list':
    print(
      Object.entries(readLock().skills).map(([slug, { version }]) => `${slug}  ${version}`),
      'No installed skills.',
    )
    break
  default:
    fail(`unknown command '${command}'`)
}

import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { prepareFolder } from '../core/json-file'
import { logger } from '../core/logger'
import { writeWholeFile } from '../core/whole-file'
import { withConfigLock } from './config-mutex'
import { getMainWorkspaceDir } from './folders'

/** Our part of the file in which the main agent's skills look for their settings. All other lines are the user's. */
export interface WorkspaceEnvBlock<Key extends string = string> {
  start: string
  end: string
  comment: string
  keys: readonly Key[]
}

type EnvValues<Key extends string> = Partial<Record<Key, string>>

const ASSIGNMENT = /^\s*([A-Za-z_]\w*)\s*=(.*)$/s
const LINE_END = /\r?\n/

export const getWorkspaceEnvPath = (): string => join(getMainWorkspaceDir(), '.env')

/** What the block's keys are set to, in the block or anywhere else. A file that can't be read sets none. */
export async function readWorkspaceEnv<Key extends string>(
  block: WorkspaceEnvBlock<Key>,
): Promise<EnvValues<Key>> {
  // In its turn: who asks after a save hears of it.
  return withConfigLock(async () => {
    try {
      return valuesOf(block, await readText())
    } catch (error) {
      logger.warn(`${getWorkspaceEnvPath()} can't be read:`, error)
      return {}
    }
  })
}

/** Writes the block anew with what `change` makes of its values, and answers them. A blank one is left out. */
export async function editWorkspaceEnv<Key extends string>(
  block: WorkspaceEnvBlock<Key>,
  change: (before: EnvValues<Key>) => EnvValues<Key>,
): Promise<EnvValues<Key>> {
  return withConfigLock(async () => {
    const text = await readText()
    const values = withoutBlanks(block, change(valuesOf(block, text)))
    const others = stripManagedLines(text, block)
    const lines = [...others, ...(others.length > 0 ? [''] : []), ...buildManagedBlock(block, values), '']
    prepareFolder(getWorkspaceEnvPath())
    // It holds passwords, so a new one is its owner's alone.
    await writeWholeFile(getWorkspaceEnvPath(), lines.join('\n'), text ? {} : { mode: 0o600 })
    return values
  })
}

/** A file that can't be read is an error: taken for an empty one, it would be written over. */
async function readText(): Promise<string> {
  try {
    return await readFile(getWorkspaceEnvPath(), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return ''
    throw error
  }
}

/** Every assignment of the file. Of several the last one counts. */
export function parseEnvMap(text: string): Map<string, string> {
  const values = new Map<string, string>()
  for (const line of text.split(LINE_END)) {
    const [, key, value = ''] = ASSIGNMENT.exec(line) ?? []
    if (key) values.set(key, value.trim().replace(/^(["'])(.*)\1$/s, '$2'))
  }
  return values
}

function valuesOf<Key extends string>(block: WorkspaceEnvBlock<Key>, text: string): EnvValues<Key> {
  return withoutBlanks(block, Object.fromEntries(parseEnvMap(text)) as EnvValues<Key>)
}

function withoutBlanks<Key extends string>(
  { keys }: WorkspaceEnvBlock<Key>,
  values: EnvValues<Key>,
): EnvValues<Key> {
  const kept = keys.flatMap(key => {
    const value = values[key]?.trim()
    return value ? [[key, value] as const] : []
  })
  return Object.fromEntries(kept) as EnvValues<Key>
}

/**
 * The lines that aren't ours. What a user has written between the markers stays, too: nobody can tell how far a block
 * goes whose end has been deleted.
 */
function stripManagedLines(text: string, { start, end, comment, keys }: WorkspaceEnvBlock): string[] {
  const others: string[] = []
  const dropBlankEnd = () => {
    if (others.at(-1)?.trim() === '') others.pop()
  }
  for (const line of text.split(LINE_END)) {
    const key = ASSIGNMENT.exec(line)?.[1]
    // With the empty line that stands before a block, else there would be one more after every save.
    if (line.trim() === start) dropBlankEnd()
    else if (![end, comment].includes(line.trim()) && !(key && keys.includes(key))) others.push(line)
  }
  while (others.at(-1)?.trim() === '') others.pop()
  return others
}

function buildManagedBlock<Key extends string>(
  { start, end, comment, keys }: WorkspaceEnvBlock<Key>,
  values: EnvValues<Key>,
): string[] {
  const lines = keys.flatMap(key => {
    const value = values[key]
    return value ? [`${key}=${quoted(key, value)}`] : []
  })
  return [start, comment, ...lines, end]
}

/**
 * Skills read the file with the package dotenv. It takes "#" for a comment and quotes for its own, and between double
 * quotes "\n" for a line break. Whatever it would read differently is refused.
 */
function quoted(key: string, value: string): string {
  if (/[\r\n\u2028\u2029]/.test(value)) throw new Error(`${key} 不能包含换行。`)
  if (!/^["'`]|#/.test(value)) return value
  const quote = ["'", '"'].find(one => !value.includes(one) && !(one === '"' && /\\[rn]/.test(value)))
  if (!quote || value.endsWith('\\')) throw new Error(`${key} 含有无法写入 .env 文件的字符组合。`)
  return quote + value + quote
}

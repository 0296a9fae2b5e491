import { join } from 'node:path'
import { reasonText } from '#contract/reasons'
import { logger } from '../core/logger'
import { oneAtATime } from '../core/one-at-a-time'
import { envLine, readEnv, removeFromEnv, replaceInEnv, type EnvText } from './env-text'
import { getMainWorkspaceDir } from './folders'
import { changeSharedFile, ClosedFileError, readSharedFile } from './shared-file'

/** Our part of the file in which the main agent's skills look for their settings. All other lines are the user's. */
export interface WorkspaceEnvBlock<Key extends string = string> {
  start: string
  end: string
  comment: string
  keys: readonly Key[]
}

type EnvValues<Key extends string> = Partial<Record<Key, string>>

/** Apart from the lock of `openclaw.json`, which the runtime's doctor may hold for minutes. */
const takeTurn = oneAtATime()

export const getWorkspaceEnvPath = (): string => join(getMainWorkspaceDir(), '.env')

/** What the block's keys are set to, in the block or anywhere else. A file that can't be read sets none. */
export async function readWorkspaceEnv<Key extends string>(
  block: WorkspaceEnvBlock<Key>,
): Promise<EnvValues<Key>> {
  try {
    return await readWorkspaceEnvOrFail(block)
  } catch (error) {
    logger.warn(`${getWorkspaceEnvPath()} can't be read:`, error)
    return {}
  }
}

export async function readWorkspaceEnvOrFail<Key extends string>(
  block: WorkspaceEnvBlock<Key>,
): Promise<EnvValues<Key>> {
  const path = getWorkspaceEnvPath()
  // In turn, so that a question after a save is answered with what was saved.
  return takeTurn(async () => valuesOf(block, decode(path, await readSharedFile(path))))
}

/**
 * Changes the values that `change` answers differently, each where it stands, and answers all of them. A new one goes
 * into the block, one that is blank now leaves the file, and everything else stays byte for byte. `path` names another
 * file of this kind.
 */
export async function editWorkspaceEnv<Key extends string>(
  block: WorkspaceEnvBlock<Key>,
  change: (before: EnvValues<Key>) => EnvValues<Key>,
  path = getWorkspaceEnvPath(),
): Promise<EnvValues<Key>> {
  return takeTurn(async () => {
    let values: EnvValues<Key> = {}
    await changeSharedFile(path, async found => {
      const text = decode(path, found)
      const before = valuesOf(block, text)
      values = withoutBlanks(block, change(before))
      const changed = block.keys.filter(key => values[key] !== before[key])
      const edited = changed.reduce((rest, key) => setInEnv(rest, block, key, values[key]), text)
      assertOnlyChanged(path, text, edited, changed, values)
      return Buffer.from(edited, 'latin1')
    })
    return values
  })
}

function decode(path: string, bytes: Buffer | undefined): EnvText {
  // Every second byte of an English text in UTF-16 is 0.
  if (bytes?.includes(0)) throw new ClosedFileError(reasonText('{path} isn’t encoded in UTF-8', { path }))
  return bytes?.toString('latin1') ?? ''
}

function valuesOf<Key extends string>(block: WorkspaceEnvBlock<Key>, text: EnvText): EnvValues<Key> {
  return withoutBlanks(block, Object.fromEntries(readEnv(text)) as EnvValues<Key>)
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

function setInEnv(text: EnvText, block: WorkspaceEnvBlock, key: string, value: string | undefined): EnvText {
  if (value === undefined) return removeFromEnv(text, key)
  return replaceInEnv(text, key, value) ?? insertIntoBlock(text, block, envLine(key, value))
}

/** As the last line of the block, or right below its beginning where somebody has deleted its end. */
function insertIntoBlock(text: EnvText, { start, end, comment }: WorkspaceEnvBlock, line: EnvText): EnvText {
  const lineEnd = text.includes('\r\n') ? '\r\n' : '\n'
  const lines = text.split(lineEnd)
  const first = lines.findIndex(one => one.trim() === start)
  if (first !== -1) {
    const last = lines.findIndex((one, index) => index > first && one.trim() === end)
    return lines.toSpliced(last === -1 ? first + 1 : last, 0, line).join(lineEnd)
  }
  const ours = [start, Buffer.from(comment).toString('latin1'), line, end, '']
  const missingEnds = ['', lineEnd, lineEnd + lineEnd].find(
    ends => !text || `${text}${ends}`.endsWith(lineEnd + lineEnd),
  )
  return text + missingEnds + ours.join(lineEnd)
}

/** A quote that the user has left open could make a part of another value of ours, or the other way round. */
function assertOnlyChanged<Key extends string>(
  path: string,
  before: EnvText,
  after: EnvText,
  changed: Key[],
  values: EnvValues<Key>,
): void {
  const expected = readEnv(before)
  for (const key of changed) {
    const value = values[key]
    if (value === undefined) expected.delete(key)
    else expected.set(key, value)
  }
  const found = readEnv(after)
  const isAsExpected = [...expected].every(([key, value]) => found.get(key) === value)
  if (found.size !== expected.size || !isAsExpected) {
    throw new ClosedFileError(reasonText('A quote is left open in {path}', { path }))
  }
}

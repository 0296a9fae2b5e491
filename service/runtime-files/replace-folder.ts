import { cp, mkdir, rm, rmdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { move } from '../core/move'
import { getOpenClawConfigDir } from './folders'

interface ReplaceOptions {
  /** Copies the files that links in the source lead to, not the links. */
  dereference?: boolean
  /** Changes the copy before it takes the former folder's place. */
  prepare?: (copy: string) => Promise<void>
}

/**
 * Replaces one of the runtime's folders by a copy of another. The runtime always finds the former folder or the whole
 * new one, and the former one stays when something fails.
 */
export async function replaceFolder(
  source: string,
  target: string,
  options: ReplaceOptions = {},
): Promise<void> {
  const name = join('.staging', `${basename(dirname(target))}-${basename(target)}`)
  try {
    // The copy is made outside the folders that the runtime reads.
    await replaceThrough(join(getOpenClawConfigDir(), name), source, target, options)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
    // The user keeps that folder on another disk, and a folder can be moved only within one.
    await replaceThrough(join(dirname(target), name), source, target, options)
    // The runtime reads this folder, so nothing is left in it.
    await rmdir(join(dirname(target), dirname(name))).catch(() => undefined) // not empty: another copy is under way
  }
}

async function replaceThrough(
  staging: string,
  source: string,
  target: string,
  { prepare, ...copying }: ReplaceOptions,
): Promise<void> {
  const copy = join(staging, 'new')
  const former = join(staging, 'former')
  try {
    // A process that died between the two moves has left the former folder here.
    await move(former, target).catch(() => undefined)
    await rm(staging, { recursive: true, force: true, maxRetries: 3 })
    await mkdir(staging, { recursive: true })
    await cp(source, copy, { recursive: true, ...copying })
    await prepare?.(copy)
    await mkdir(dirname(target), { recursive: true })
    const replaces = await moved(target, former)
    try {
      await move(copy, target)
    } catch (error) {
      if (replaces) await move(former, target)
      throw error
    }
  } finally {
    await rm(staging, { recursive: true, force: true, maxRetries: 3 })
  }
}

async function moved(from: string, to: string): Promise<boolean> {
  try {
    await move(from, to)
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return false
    throw error
  }
}

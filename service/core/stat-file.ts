import type { Stats } from 'node:fs'
import { stat } from 'node:fs/promises'

/** For a path from outside, before it is read: a device never ends, and a pipe may never begin. */
export async function statFile(path: string): Promise<Stats> {
  const found = await stat(path)
  if (!found.isFile()) throw new Error(`Not a file: ${path}`)
  return found
}

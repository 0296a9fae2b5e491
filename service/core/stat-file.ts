import type { Stats } from 'node:fs'
import { stat } from 'node:fs/promises'
import { reasonText } from '#contract/reasons'

/** Raises unless the path leads to a regular file: reading a device would never end, and a pipe might never begin. */
export async function statFile(path: string): Promise<Stats> {
  const found = await stat(path)
  if (!found.isFile()) throw new Error(reasonText('Not a file: {path}', { path }))
  return found
}

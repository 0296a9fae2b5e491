import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach } from 'vitest'

/** Gives each test an empty folder of its own, with a blank in its path. */
export function useTestFolder() {
  let folder = ''
  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'kelvane test-'))
  })
  afterEach(() => rmSync(folder, { recursive: true, force: true }))

  const at = (...path: string[]) => join(folder, ...path)
  return {
    at,
    read: (path: string) => readFileSync(at(path), 'utf8'),
    /** Content that isn't a text is written as JSON. */
    write(path: string, content: unknown) {
      mkdirSync(dirname(at(path)), { recursive: true })
      writeFileSync(at(path), typeof content === 'string' ? content : JSON.stringify(content))
    },
  }
}

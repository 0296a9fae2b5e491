import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { replaceFolder } from './replace-folder'

let home: string
let source: string
let target: string

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'replace-'))
  vi.stubEnv('HOME', home)
  source = join(home, 'source')
  target = join(home, '.openclaw', 'extensions', 'wecom')
  mkdirSync(source)
  writeFileSync(join(source, 'version'), 'new')
  mkdirSync(target, { recursive: true })
  writeFileSync(join(target, 'version'), 'old')
  writeFileSync(join(target, 'gone'), '')
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

test('nothing of the former folder is left, and nothing of the work', async () => {
  await replaceFolder(source, target, {
    prepare: async copy => writeFileSync(join(copy, 'marker'), 'ours'),
  })
  expect(readdirSync(target).sort()).toEqual(['marker', 'version'])
  expect(readFileSync(join(target, 'version'), 'utf8')).toBe('new')
  expect(readdirSync(join(home, '.openclaw', '.staging'))).toEqual([])
})

test('a copy that fails leaves the former folder as it was', async () => {
  const full = new Error('no space left on device')
  await expect(replaceFolder(source, target, { prepare: () => Promise.reject(full) })).rejects.toBe(full)
  expect(readdirSync(target).sort()).toEqual(['gone', 'version'])
})

test('a process that died between the two moves loses nothing', async () => {
  const staging = join(home, '.openclaw', '.staging', 'extensions-wecom')
  mkdirSync(staging, { recursive: true })
  renameSync(target, join(staging, 'former'))
  await expect(replaceFolder(join(home, 'missing'), target)).rejects.toThrow('ENOENT')
  expect(readFileSync(join(target, 'version'), 'utf8')).toBe('old')
})

const OTHER_DISK = '/dev/shm'
test.skipIf(!existsSync(OTHER_DISK))('the user may keep the folders of plugins on another disk', async () => {
  const elsewhere = mkdtempSync(join(OTHER_DISK, 'extensions-'))
  rmSync(dirname(target), { recursive: true })
  symlinkSync(elsewhere, dirname(target))
  for (const version of ['old', 'new']) {
    writeFileSync(join(source, 'version'), version)
    await replaceFolder(source, target)
    expect(readFileSync(join(target, 'version'), 'utf8')).toBe(version)
  }
  expect(readdirSync(elsewhere)).toEqual(['wecom'])
  rmSync(elsewhere, { recursive: true })
})

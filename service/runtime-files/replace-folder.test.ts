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
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { replaceFolder } from './replace-folder'
import { useRuntimeHome } from './runtime-home'

const home = useRuntimeHome()
let source: string
let target: string

beforeEach(() => {
  source = home.at('source')
  target = home.at('.openclaw', 'extensions', 'wecom')
  mkdirSync(source)
  writeFileSync(join(source, 'version'), 'new')
  mkdirSync(target, { recursive: true })
  writeFileSync(join(target, 'version'), 'old')
  writeFileSync(join(target, 'gone'), '')
})

test('nothing of the former folder is left, and nothing of the work', async () => {
  await replaceFolder(source, target, {
    prepare: async copy => writeFileSync(join(copy, 'marker'), 'ours'),
  })
  expect(readdirSync(target).sort()).toEqual(['marker', 'version'])
  expect(readFileSync(join(target, 'version'), 'utf8')).toBe('new')
  expect(readdirSync(home.at('.openclaw', '.staging'))).toEqual([])
})

test('a copy that fails leaves the former folder as it was', async () => {
  const full = new Error('no space left on device')
  await expect(replaceFolder(source, target, { prepare: () => Promise.reject(full) })).rejects.toBe(full)
  expect(readdirSync(target).sort()).toEqual(['gone', 'version'])
})

test('a process that died between the two moves loses nothing', async () => {
  const staging = home.at('.openclaw', '.staging', 'extensions-wecom')
  mkdirSync(staging, { recursive: true })
  renameSync(target, join(staging, 'former'))
  await expect(replaceFolder(home.at('missing'), target)).rejects.toThrow('ENOENT')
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

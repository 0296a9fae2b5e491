/*
 * Runs the merge of context sections and the repair of bootstrap files on a runtime home, with a
 * mock in place of the pause between attempts. The merge tests put a section into the resources
 * first, since without one no workspace is looked at.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { setImmediate } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ensureTernWickContext, repairTernWickOnlyBootstrapFiles } from './openclaw-workspace'

const home = useRuntimeHome()
const SECTION = '<!-- pendrix:begin -->\nours\n<!-- pendrix:end -->'

/**
 * Without an implementation the mock returns undefined, on which the merge can't call catch, so a
 * test that gets to the pause has to provide one.
 */
const pause = vi.fn<() => Promise<void>>()
const merge = () => ensureTernWickContext(home.at('resources'), pause as never)

test('calls at the same time wait together for the files that the gateway has yet to write', async () => {
  home.write('resources/context/AGENTS.pendrix.md', 'ours')
  home.store({ agents: { list: [{ id: 'main' }, { id: 'a', workspace: '~/a' }] } })
  const ofMain = '.openclaw/workspace/AGENTS.md'
  home.write('a/AGENTS.md', 'mine')
  pause.mockImplementationOnce(async () => {
    expect(readdirSync(home.at('.openclaw/workspace'))).toEqual([])
    home.write(ofMain, 'seeded')
  })
  // The later calls make the first attempt start over without a pause. The second attempt misses
  // the main agent's file and pauses, and the third finds it.
  await Promise.all([merge(), merge(), merge(), merge(), merge()])
  expect(pause).toHaveBeenCalledOnce()
  expect(home.read('a/AGENTS.md')).toBe(`mine\n\n${SECTION}\n`)
  expect(home.read(ofMain)).toBe(`seeded\n\n${SECTION}\n`)
})

test('text that somebody writes into a file during the merge is kept', async () => {
  home.write('resources/context/AGENTS.pendrix.md', 'ours')
  home.write('.openclaw/workspace/AGENTS.md', 'before')
  const merged = merge()
  // The new file stands beside the former one until it is whole.
  while (readdirSync(home.at('.openclaw/workspace')).length === 1) await setImmediate()
  // The merge has read 'before' by now, so it has to start again from this text instead of putting
  // its finished copy in place.
  home.write('.openclaw/workspace/AGENTS.md', 'after')
  await merged
  expect(home.read('.openclaw/workspace/AGENTS.md')).toBe(`after\n\n${SECTION}\n`)
})

test('a file that can’t be merged stays as it is, and the others get their sections', async () => {
  for (const name of ['AGENTS', 'TOOLS']) home.write(`resources/context/${name}.pendrix.md`, 'ours')
  home.write('.openclaw/workspace/TOOLS.md', 'mine')
  const inLatin1 = Buffer.from('Zoë', 'latin1')
  // The last byte, 0xEB, would begin a sequence of three bytes in UTF-8, so decoding fails.
  writeFileSync(home.at('.openclaw/workspace/AGENTS.md'), inLatin1)
  // No pause is needed here: a file that fails isn't counted as missing.
  await merge()
  expect(readFileSync(home.at('.openclaw/workspace/AGENTS.md'))).toEqual(inLatin1)
  expect(home.read('.openclaw/workspace/TOOLS.md')).toBe(`mine\n\n${SECTION}\n`)
})

test('a file that holds nothing but the section is deleted, so that the gateway writes it anew', async () => {
  home.write('.openclaw/workspace/AGENTS.md', `\n\n${SECTION}\n`)
  home.write('.openclaw/workspace/TOOLS.md', `mine\n${SECTION}\n`)
  // An empty file has no section in it, so it isn't taken for one that the product alone has
  // filled.
  home.write('.openclaw/workspace/NOTES.md', '')
  await repairTernWickOnlyBootstrapFiles()
  expect(readdirSync(home.at('.openclaw/workspace'))).toEqual(['NOTES.md', 'TOOLS.md'])
})

test.skipIf(process.platform === 'win32')('a pipe in a workspace is never waited for', async () => {
  home.write('.openclaw/workspace/TOOLS.md', 'mine')
  // Opening a pipe to read blocks until somebody opens it to write, which would hang the repair.
  execFileSync('mkfifo', [home.at('.openclaw/workspace/AGENTS.md')])
  await repairTernWickOnlyBootstrapFiles()
  expect(readdirSync(home.at('.openclaw/workspace'))).toEqual(['AGENTS.md', 'TOOLS.md'])
})

import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeWordFile } from './word-file'

const SKILL = 'resources/preinstalled-skills/word-files/scripts/read.mjs'

test('agents can read what a user downloads as a Word file, and say when it is none', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'word-'))
  const file = join(folder, 'meeting.docx')
  const read = () => spawnSync(process.execPath, [SKILL, file], { encoding: 'utf8' })
  writeFileSync(file, await makeWordFile('Docks & <doors>', '# Tasks\n\nMira **calls** Łukasz.\n\n- today'))
  expect(read().stdout).toBe('Docks & <doors>\n\n# Tasks\n\nMira calls Łukasz.\n\n- today\n')
  writeFileSync(file, 'Mira calls Łukasz.')
  expect(read()).toMatchObject({ status: 1, stderr: expect.stringContaining('it is no ZIP archive') })
  rmSync(folder, { recursive: true })
})

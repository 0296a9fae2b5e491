/*
 * Exports a Word file and reads it back with the skill's Python script, then puts plain text under
 * the same name to see the script refuse it. Without Python the test is skipped.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeWordFile } from './word-file'

const SKILL = 'resources/preinstalled-skills/word-files/scripts/read.py'
/** The application installs a Python for agents, but a developer's computer may have none. */
const PYTHON = process.platform === 'win32' ? 'python' : 'python3'

const TEXT = `# Tasks

Mira **calls** Łukasz.

- today

| Task | Who |
| --- | --- |
| Call 会 | Mira |`

test.skipIf(spawnSync(PYTHON, ['--version']).status !== 0)(
  'agents can read an exported Word file, and are told when a file is none',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'word-'))
    const file = join(folder, 'meeting.docx')
    const read = () => spawnSync(PYTHON, [SKILL, file], { encoding: 'utf8' })
    writeFileSync(file, await makeWordFile('Docks & <doors>', TEXT))
    // The script gives back the title, a blank line and the Markdown without its bold marks, so
    // TEXT must have the very form that the script prints.
    expect(read().stdout.trim()).toBe(`Docks & <doors>\n\n${TEXT.replaceAll('**', '')}`)
    writeFileSync(file, 'Mira calls Łukasz.')
    expect(read()).toMatchObject({
      status: 1,
      stderr: expect.stringContaining("can't be read as a Word file"),
    })
    rmSync(folder, { recursive: true })
  },
)

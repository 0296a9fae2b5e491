import { mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { DOCTOR_FIX, runDoctor } from './doctor'

const folder = realpathSync(mkdtempSync(join(tmpdir(), 'doctor-')))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

test('the doctor runs in the runtime’s folder, and what it says comes back with its exit code', async () => {
  writeFileSync(
    join(folder, 'openclaw.mjs'),
    `console.log(process.cwd(), ...process.argv.slice(2), process.env.OPENCLAW_NO_RESPAWN)
    console.error('Unrecognized key')
    process.exit(1)`,
  )
  expect(await runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, folder)).toEqual({
    code: 1,
    stdout: `${folder} doctor --fix --yes --non-interactive 1\n`,
    stderr: 'Unrecognized key\n',
    timedOut: false,
  })
})

test('without a runtime there is no doctor', async () => {
  const missing = join(folder, 'none')
  await expect(runDoctor([], { timeoutMs: 1000 }, missing)).rejects.toThrow(
    `OpenClaw entry script not found at ${join(missing, 'openclaw.mjs')}`,
  )
})

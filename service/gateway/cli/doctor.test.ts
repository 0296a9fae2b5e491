import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { editOpenClawConfig } from '../../runtime-files/openclaw-config'
import { useRuntimeHome } from '../../runtime-files/runtime-home'
import { DOCTOR_FIX, runDoctor } from './doctor'

const home = useRuntimeHome()
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'doctor-')))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

test('the doctor runs in the runtime’s folder, and what it says comes back with its exit code', async () => {
  writeFileSync(
    join(folder, 'openclaw.mjs'),
    `const { OPENCLAW_NO_RESPAWN, npm_config_fetch_retries } = process.env
    console.log(process.cwd(), ...process.argv.slice(2), OPENCLAW_NO_RESPAWN, npm_config_fetch_retries)
    console.error('Unrecognized key')
    process.exit(1)`,
  )
  expect(await runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, folder)).toEqual({
    code: 1,
    stdout: `${folder} doctor --fix --yes --non-interactive 1 1\n`,
    stderr: 'Unrecognized key\n',
    timedOut: false,
  })
})

test('what is saved while the doctor repairs the configuration isn’t lost', async () => {
  home.store({ colour: 'blue' })
  home.write(
    'openclaw.mjs',
    `import { readFileSync, writeFileSync } from 'node:fs'
    const path = ${JSON.stringify(home.at('.openclaw/openclaw.json'))}
    const { colour, ...config } = JSON.parse(readFileSync(path, 'utf8'))
    writeFileSync(path + '.read', '')
    setTimeout(() => writeFileSync(path, JSON.stringify(config)), 300)`,
  )
  const repair = runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, home.at(''))
  await vi.waitFor(() => home.read('.openclaw/openclaw.json.read'), 10_000)
  await editOpenClawConfig(config => void (config.bindings = []))
  await repair
  expect(home.stored()).toEqual({ bindings: [], commands: { restart: true } })
})

test('a repair that changes the configuration keeps the former one', async () => {
  const typed = '{"chanels": {"telegram": {"botToken": "12:ab"}}}'
  home.write('.openclaw/openclaw.json', typed)
  const copies = () => readdirSync(home.at('.openclaw')).filter(name => name.includes('before-repair'))
  const repairBy = async (script: string) => {
    home.write('openclaw.mjs', script)
    await runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, home.at(''))
  }
  await repairBy('')
  expect(copies()).toEqual([])
  const path = JSON.stringify(home.at('.openclaw/openclaw.json'))
  await repairBy(`import { writeFileSync } from 'node:fs'; writeFileSync(${path}, '{}'); process.exit(1)`)
  expect(copies().map(name => home.read(`.openclaw/${name}`))).toEqual([typed])
})

const off = { enabled: false }
const offWithKey = { ...off, apiKey: 'k' }

test.each(['last-good', 'last-good.hidden'])(
  'a doctor that can’t mend puts back the configuration of the last good start, be it %s',
  async name => {
    home.store({ colour: 'blue' })
    const entries = { mail: offWithKey, maps: off }
    home.write(`.openclaw/openclaw.json.${name}`, { skills: { entries } })
    const path = JSON.stringify(home.at('.openclaw/openclaw.json'))
    home.write(
      'openclaw.mjs',
      `import { existsSync, readFileSync, writeFileSync } from 'node:fs'
      if (!existsSync(${path} + '.last-good')) process.exit(1)
      const config = JSON.parse(readFileSync(${path} + '.last-good', 'utf8'))
      config.skills.entries.music = { enabled: false }
      writeFileSync(${path}, JSON.stringify(config))`,
    )
    expect(await runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, home.at(''))).toMatchObject({ code: 0 })
    expect(home.stored('skills', 'entries')).toEqual(entries)
  },
)

test.each([
  [
    'are on again',
    JSON.stringify({ skills: { entries: { mail: { apiKey: 'k' }, maps: off } }, colour: 'blue' }),
    { mail: { apiKey: 'k' }, maps: off },
  ],
  [
    'stay off when nobody can tell which were on',
    '{ /* Only for work */ colour: "blue" }',
    { mail: offWithKey, maps: off, music: off },
  ],
])('skills that the doctor has switched off for the lack of a program %s', async (_, former, entries) => {
  home.write('.openclaw/openclaw.json', former)
  const repaired = { skills: { entries: { mail: offWithKey, maps: off, music: off } } }
  home.write(
    'openclaw.mjs',
    `import { writeFileSync } from 'node:fs'
    writeFileSync(${JSON.stringify(home.at('.openclaw/openclaw.json'))}, '${JSON.stringify(repaired)}')`,
  )
  await runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, home.at(''))
  expect(home.stored('skills', 'entries')).toEqual(entries)
  expect(home.stored('colour')).toBeUndefined()
})

test.skipIf(process.platform === 'win32')(
  'a pipe in the place of the configuration is neither read nor repaired',
  async () => {
    home.write('openclaw.mjs', '')
    home.write('.openclaw/notes.md', '')
    execFileSync('mkfifo', [home.at('.openclaw/openclaw.json')])
    const repair = runDoctor(DOCTOR_FIX, { timeoutMs: 10_000 }, home.at(''))
    await expect(repair).rejects.toThrow('Not a file')
  },
)

test('without a runtime there is no doctor', async () => {
  const missing = join(folder, 'none')
  await expect(runDoctor([], { timeoutMs: 1000 }, missing)).rejects.toThrow(
    `OpenClaw entry script not found at ${join(missing, 'openclaw.mjs')}`,
  )
})

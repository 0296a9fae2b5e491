import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { run } from '../scripts/programs'
import { expect, test as base, type Application } from './application'
import { callHostApi } from './host-api'

const MAIN = '.openclaw/workspace'
const PRESET = '.openclaw/workspace-kelvane-follow-up'
const SECTION = /<!-- pendrix:begin -->.+## Kelvane.+<!-- pendrix:end -->/s

const test = base.extend({
  application: async ({ application }, use) => {
    application.service = 'dist-electron/provisioned/index.js'
    await use(application)
  },
})

// Only these tests need a second build, and they share it.
test.describe.configure({ mode: 'default' })
test.beforeAll(async () => {
  await run('electron-vite', ['build', '--config', 'e2e/provisioned.vite.config.ts', '--ignoreConfigWarning'])
})

/** Starts the application and waits until it has set up the agent runtime. */
async function startAndSettle(application: Application): Promise<void> {
  const before = application.output.length
  await application.start()
  await expect.poll(() => application.output.slice(before)).toContain('Lobster pool deployment completed')
  await expect.poll(() => callHostApi('GET', 'gateway/status')).toMatchObject({ state: 'running' })
  for (const workspace of [MAIN, PRESET])
    await expect.poll(() => application.read(`${workspace}/AGENTS.md`)).toMatch(SECTION)
  for (const path of ['skills/word-files/SKILL.md', 'extensions/wecom/package.json'])
    await expect.poll(() => application.read(`.openclaw/${path}`)).not.toBe('')
}

/**
 * All files in the agent runtime's folder, without the time of the last deployment and the gateway's process, and without
 * the copy that a killed process was writing: the first write after a minute deletes it.
 */
function everything({ home }: Application): Record<string, string> {
  const files = readdirSync(join(home, '.openclaw'), { recursive: true, withFileTypes: true })
  const whole = files.filter(one => one.isFile() && !/\.unfinished-|^gateway-process/.test(one.name))
  const paths = whole.map(one => join(one.parentPath, one.name))
  const read = (path: string) => readFileSync(path, 'utf8').replace(/"syncedAt": ".+"/, '')
  return Object.fromEntries(paths.map(path => [path, read(path)]))
}

function write({ home }: Application, path: string, text: string): void {
  mkdirSync(dirname(join(home, path)), { recursive: true })
  writeFileSync(join(home, path), text)
}

test('the first start sets the agent runtime up; later ones change nothing, also after one that was killed', async ({
  application,
}) => {
  await startAndSettle(application)
  expect(await callHostApi('GET', 'agents')).toMatchObject({
    agents: [{ name: 'Main Agent' }, { name: 'Meeting follow-up' }],
  })
  expect(application.read(`${PRESET}/AGENTS.md`)).toMatch(/^# Meeting follow-up\n/)
  await application.quit()

  const ours = application.read(`${MAIN}/AGENTS.md`)
  write(application, `${MAIN}/AGENTS.md`, `Mine, before.\r\n${ours}\r\nMine, behind.\r\n\r\n`)
  write(application, `${PRESET}/notes.md`, 'Mine')
  write(application, `${PRESET}/skills/mine/SKILL.md`, 'Mine')
  const before = everything(application)
  await startAndSettle(application)
  await application.quit()
  expect(everything(application)).toEqual(before)

  // Killed right after the preset agent's files were replaced, when they still lack the product's section.
  const { process } = application.spawn()
  process.stdout?.on('data', (part: Buffer) => part.includes('Synced lobster') && process.kill('SIGKILL'))
  await application.ended()
  await startAndSettle(application)
  await application.quit()
  expect(everything(application)).toEqual(before)
})

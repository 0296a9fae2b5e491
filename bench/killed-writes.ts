import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from 'vite'
import { buildSettings } from '../contract/build-settings-table'

const KILLS = 1000
/** Each writer is killed within this time, which is about as long as a write takes. */
const MOMENTS_MS = 25

interface File {
  path: string
  /** The file's content before the first write. */
  content: string
  /** Changes the file without end, and counts how often. */
  writer: string
  /** How many changes a file with this text has had; NaN when the text is damaged. */
  count: (text: string) => number
}

/** The runtime's configuration. It says at its beginning and at its end how many edits it has had. */
const configuration: File = {
  path: 'openclaw.json',
  content: '{}',
  writer: `
import { editOpenClawConfig } from '#service/openclaw-config'
for (;;) {
  await editOpenClawConfig(config => {
    config.first = (config.first ?? 0) + 1
    config.filler = 'x'.repeat(1e6)
    config.last = config.first
  })
  process.stdout.write('.')
}`,
  count(text) {
    const { first, last } = JSON.parse(text) as { first?: number; last?: number }
    return first === last ? (first ?? 0) : NaN
  },
}

const USERS_LINES = Array.from({ length: 20_000 }, (_, line) => `LINE_${line}=of the user\n`).join('')

/** The workspace's settings, in which the user's lines stand before ours. */
const settings: File = {
  path: 'workspace/.env',
  content: USERS_LINES,
  writer: `
import { editWorkspaceEnv } from '#service/workspace-env'
const block = { start: '# >', end: '# <', comment: '# -', keys: ['COUNT'] }
for (;;) {
  await editWorkspaceEnv(block, ({ COUNT = 0 }) => ({ COUNT: String(Number(COUNT) + 1) }))
  process.stdout.write('.')
}`,
  count(text) {
    const ours = /^\n# >\n# -\nCOUNT=(\d+)\n# <\n$/.exec(text.slice(USERS_LINES.length))
    return text.startsWith(USERS_LINES) ? Number(ours?.[1]) : NaN
  },
}

/** Whether the runtime's files are whole after their writer was killed, a thousand times, at any moment. */
export default async function killedWrites(): Promise<void> {
  for (const file of [configuration, settings]) {
    const damaged = await killWriters(file)
    console.log(`${KILLS} writers of ${file.path} killed: ${damaged} damaged or lost files`)
    if (damaged > 0) process.exitCode = 1
  }
}

async function killWriters({ path, content, writer: source, count }: File): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  const writer = await buildWriter(folder, source)
  let damaged = 0
  let left = KILLS
  const lanes = Array.from({ length: availableParallelism() }, async (_, lane) => {
    const home = join(folder, `home-${lane}`)
    const file = join(home, '.openclaw', path)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, content)
    let changes = 0
    while (left-- > 0) {
      const child = spawn(process.execPath, [writer], {
        env: { HOME: home, USERPROFILE: home },
        stdio: ['ignore', 'pipe', 'inherit'],
      })
      await once(child.stdout, 'data')
      await sleep(Math.random() * MOMENTS_MS)
      child.kill('SIGKILL')
      await once(child, 'exit')
      const now = count(readFileSync(file, 'utf8'))
      if (!(now > changes)) damaged++
      changes = now
    }
  })
  await Promise.all(lanes)
  rmSync(folder, { recursive: true })
  return damaged
}

/** Builds the writer as one plain module, since a thousand processes have to load it. */
async function buildWriter(folder: string, code: string): Promise<string> {
  const source = join(folder, 'writer.js')
  writeFileSync(source, code)
  writeFileSync(join(folder, 'electron.js'), 'export const app = { isPackaged: false }')
  await build({
    configFile: false,
    logLevel: 'warn',
    define: buildSettings(process.env),
    resolve: {
      alias: {
        '#service': resolve('service/runtime-files'),
        '#contract': resolve('contract'),
        electron: join(folder, 'electron.js'),
      },
    },
    ssr: { noExternal: true },
    build: {
      ssr: true,
      outDir: join(folder, 'built'),
      emptyOutDir: true,
      target: 'node20',
      rolldownOptions: { input: source, output: { format: 'es', entryFileNames: 'writer.mjs' } },
    },
  })
  return join(folder, 'built', 'writer.mjs')
}

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from 'vite'
import { buildSettings } from '../scripts/build-settings'

const KILLS = 1000
/** A write takes about as long. */
const MOMENTS_MS = 25

/** Edits the configuration without end. Every document says in two places how many edits it has had. */
const WRITER = `
import { editOpenClawConfig } from '#service/openclaw-config'
for (;;) {
  await editOpenClawConfig(config => {
    config.first = (config.first ?? 0) + 1
    config.filler = 'x'.repeat(1e6)
    config.last = config.first
  })
  process.stdout.write('.')
}`

/** Whether the runtime's configuration is whole after its writer was killed, a thousand times, at any moment. */
export default async function killedWrites(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  const writer = await buildWriter(folder)
  let damaged = 0
  let left = KILLS
  const lanes = Array.from({ length: availableParallelism() }, async (_, lane) => {
    const home = join(folder, `home-${lane}`)
    let edits = 0
    while (left-- > 0) {
      const child = spawn(process.execPath, [writer], {
        env: { HOME: home, USERPROFILE: home },
        stdio: ['ignore', 'pipe', 'inherit'],
      })
      await once(child.stdout, 'data')
      await sleep(Math.random() * MOMENTS_MS)
      child.kill('SIGKILL')
      await once(child, 'exit')
      const now = countEdits(join(home, '.openclaw', 'openclaw.json'))
      if (!(now > edits)) damaged++
      edits = now
    }
  })
  await Promise.all(lanes)
  rmSync(folder, { recursive: true })
  console.log(`${KILLS} writers killed: ${damaged} damaged or lost configurations`)
  if (damaged > 0) process.exitCode = 1
}

/** Not a number when the document isn't whole. */
function countEdits(path: string): number {
  try {
    const { first, last } = JSON.parse(readFileSync(path, 'utf8')) as { first: number; last: number }
    return first === last ? first : NaN
  } catch {
    return NaN
  }
}

/** One plain module, since a thousand processes have to load it. */
async function buildWriter(folder: string): Promise<string> {
  const source = join(folder, 'writer.js')
  writeFileSync(source, WRITER)
  writeFileSync(join(folder, 'electron.js'), 'export const app = { isPackaged: false }')
  await build({
    configFile: false,
    logLevel: 'warn',
    define: buildSettings(),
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

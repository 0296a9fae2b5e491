import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { isAlive } from '../shell/is-alive'
import { ensureChromium } from './browser'
import { endOf, endWithScript } from './programs'
import { TODAYS_RUNTIME } from './runtime-packages'
import { runWindowTests } from './test'

/** Users may still have it, or a home folder that it has filled. */
const EARLIER = '2026.3.28'
/** Outside the repository, in whose own packages the runtime would find what it lacks. */
const CACHE = join(homedir(), '.cache', 'kelvane-runtimes')

/** Tries the application with the real agent runtime: an earlier version, and today's or the named one. */
export default async function testRuntime([version = TODAYS_RUNTIME]: string[]): Promise<void> {
  await ensureChromium()
  const folders = [await ensureRuntime(version), await ensureRuntime(EARLIER)]
  process.env['KELVANE_RUNTIMES'] = folders.join(delimiter)
  runWindowTests('e2e/runtime/')
}

/** Installs a version of the runtime, unless an earlier run has, and returns its folder. */
async function ensureRuntime(version: string): Promise<string> {
  const folder = join(CACHE, version)
  if (existsSync(folder)) return folder
  const unfinished = await beginFolder()
  console.log(`Installing OpenClaw ${version} in ${CACHE}, which needs the internet and a minute or two …`)
  const supported = await npm(unfinished, 'view', `openclaw@${version}`, 'engines.node')
  // The runtime can't even be installed with an older Node.js.
  const [oldest] = /\d[\d.]*/.exec(supported) ?? ['24']
  await npm(unfinished, 'install', `node@^${oldest}`)
  // Its own packages have to lie within its folder, as they do in the packaged application.
  await npm(unfinished, 'install', '--install-strategy=shallow', `openclaw@${version}`)
  renameSync(unfinished, folder)
  return folder
}

/**
 * A folder for this run alone, since nobody sees what a broken installation lacks. Those of runs that were broken off are
 * deleted; npm keeps what they have downloaded.
 */
async function beginFolder(): Promise<string> {
  mkdirSync(CACHE, { recursive: true })
  for (const name of readdirSync(CACHE)) {
    const [, run] = /^unfinished-(\d+)$/.exec(name) ?? []
    // An npm that has outlived its run may still write there for a moment.
    if (run && !isAlive(Number(run))) await rm(join(CACHE, name), { recursive: true, maxRetries: 20 })
  }
  return join(CACHE, `unfinished-${process.pid}`)
}

/** Runs npm for a folder, with the Node.js that is installed there, and returns its output. */
async function npm(folder: string, ...args: string[]): Promise<string> {
  const programs = join(folder, 'node_modules', '.bin')
  const child = spawn('npm', ['--prefix', folder, '--no-audit', '--no-fund', '--loglevel=error', ...args], {
    env: { ...process.env, PATH: [programs, process.env['PATH']].join(delimiter) },
    stdio: ['ignore', 'pipe', 'inherit'],
    shell: process.platform === 'win32',
  })
  endWithScript(child)
  const [output, code] = await Promise.all([text(child.stdout), endOf(child)])
  if (code === 0) return output
  console.error('The agent runtime could not be installed.')
  process.exit(1)
}

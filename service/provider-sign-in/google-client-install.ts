import { mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { NPM_REGISTRY } from '#contract/build-settings'
import { errorText } from '#contract/error-text'
import { getTernWickConfigDir } from '../core/folders'
import { findObject, parseJsonObject, textOf } from '../core/json-object'
import { move, SCANNER_MS } from '../core/move'
import type { runCommand } from '../core/run-command'
import { findNpm } from '../gateway/npm'
import type { SignInContext } from './sign-in'

const CORE_PACKAGE = '@google/gemini-cli-core'

const INSTALL_LIMIT_MS = 120_000
const REGISTRY_LIMIT_MS = 15_000
const UNPACK_LIMIT_MS = 30_000

const getLocalGeminiDir = () => join(getTernWickConfigDir(), 'gemini-cli')
export const getCorePackageDir = (): string => join(getLocalGeminiDir(), 'node_modules', CORE_PACKAGE)

/** Installs Google's command-line tool with npm. Answers whether that worked. */
export async function installViaNpm(
  { log, signal }: SignInContext,
  run: typeof runCommand,
): Promise<boolean> {
  log('Installing Gemini OAuth helper...')
  const folder = getLocalGeminiDir()
  await mkdir(folder, { recursive: true })
  const args = ['install', '--ignore-scripts', '--prefix', folder, '@google/gemini-cli']
  const options = { cwd: folder, timeoutMs: INSTALL_LIMIT_MS, signal }
  const { code } = await findNpm(run)
    .start(args, options)
    .catch(() => ({ code: null }))
  signal.throwIfAborted()
  log(
    code === 0
      ? 'Gemini OAuth helper installed'
      : 'Gemini helper install failed, falling back to direct download...',
  )
  return code === 0
}

/** Downloads only the package that holds the tool's id and secret. Answers whether that worked. */
export async function installViaDirectDownload(
  context: SignInContext,
  run: typeof runCommand,
): Promise<boolean> {
  context.log('Downloading Gemini OAuth helper...')
  try {
    await unpack(await downloadPackage(context, run), context.signal, run)
    context.log('Gemini OAuth helper ready')
    return true
  } catch (error) {
    context.signal.throwIfAborted()
    context.log(`Direct Gemini helper download failed: ${errorText(error)}`)
    return false
  }
}

async function downloadPackage(context: SignInContext, run: typeof runCommand): Promise<Uint8Array> {
  const signal = AbortSignal.any([context.signal, AbortSignal.timeout(INSTALL_LIMIT_MS)])
  const download = async (address: string, what: string) => {
    const response = await context.fetch(address, { signal })
    if (!response.ok) throw new Error(`${what}: ${response.status}`)
    return new Uint8Array(await response.arrayBuffer())
  }
  const registry = (await getRegistry(signal, run)).replace(/\/*$/, '')
  const latest = await download(
    `${registry}/${CORE_PACKAGE}/latest`,
    'Failed to fetch Gemini package metadata',
  )
  const tarball = textOf(findObject(parseJsonObject(Buffer.from(latest).toString()), 'dist')?.tarball)
  if (!tarball) throw new Error('Gemini package tarball URL missing')
  return await download(tarball, 'Failed to download Gemini package')
}

/** The registry that the user's npm is set to, else the build's. */
async function getRegistry(signal: AbortSignal, run: typeof runCommand): Promise<string> {
  const options = { timeoutMs: REGISTRY_LIMIT_MS, signal }
  const answer = await findNpm(run)
    .start(['config', 'get', 'registry'], options)
    .catch(() => undefined)
  const address = answer?.code === 0 ? answer.stdout.trim() : ''
  // The address may hold a name and a password, which would come into the log.
  if (/^https?:/.test(address)) return address.replace(/\/\/[^/]*@/, '//')
  if (NPM_REGISTRY) return NPM_REGISTRY
  throw new Error('No package registry is known')
}

/**
 * Unpacks into a temporary folder and moves the package's top folder from there. If tar were told to leave out that
 * folder's name, a path in the package could lead anywhere on this computer.
 */
async function unpack(tarball: Uint8Array, signal: AbortSignal, run: typeof runCommand): Promise<void> {
  const staging = join(getLocalGeminiDir(), '.unpacked')
  const target = getCorePackageDir()
  try {
    await rm(staging, { recursive: true, force: true })
    await mkdir(join(staging, 'content'), { recursive: true })
    await writeFile(join(staging, 'package.tgz'), tarball)
    // The path is relative, since some versions of tar take "C:" for another computer's name.
    const options = { cwd: join(staging, 'content'), timeoutMs: UNPACK_LIMIT_MS, signal }
    const { code, stderr } = await run('tar', ['xzf', join('..', 'package.tgz')], options)
    if (code !== 0) throw new Error(stderr.trim() || 'tar failed')
    const [folder = ''] = await readdir(options.cwd)
    await rm(target, { recursive: true, force: true })
    await mkdir(join(target, '..'), { recursive: true })
    await move(join(options.cwd, folder), target, { patienceMs: SCANNER_MS })
  } finally {
    await rm(staging, { recursive: true, force: true })
  }
}

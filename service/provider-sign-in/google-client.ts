import { existsSync } from 'node:fs'
import { readFile, readdir, realpath } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { runCommand } from '../core/run-command'
import { findOnPath } from '../gateway/program-path'
import { getCorePackageDir, installViaDirectDownload, installViaNpm } from './google-client-install'
import type { SignInContext } from './sign-in'

export interface GeminiOAuthClientConfig {
  clientId: string
  clientSecret?: string
}

const CLIENT_ID_KEYS = ['OPENCLAW_GEMINI_OAUTH_CLIENT_ID', 'GEMINI_CLI_OAUTH_CLIENT_ID']
const CLIENT_SECRET_KEYS = ['OPENCLAW_GEMINI_OAUTH_CLIENT_SECRET', 'GEMINI_CLI_OAUTH_CLIENT_SECRET']

const CLIENT_ID = /\d+-[a-z0-9]+\.apps\.googleusercontent\.com/
const CLIENT_SECRET = /GOCSPX-[\w-]+/

const USUAL_PLACES = ['dist/src/code_assist/oauth2.js', 'dist/code_assist/oauth2.js']
/**
 * The id and the secret with which Google's command-line tool signs its users in. They stand in one file of the tool's
 * package, which is looked for on this computer and else downloaded. Nothing of the package is run.
 */
export async function ensureOAuthClientConfig(
  context: SignInContext,
  run = runCommand,
): Promise<GeminiOAuthClientConfig> {
  const clientId = resolveEnv(CLIENT_ID_KEYS)
  if (clientId) return { clientId, clientSecret: resolveEnv(CLIENT_SECRET_KEYS) }

  const found = (await readInstalledCli().catch(() => undefined)) ?? (await readPackage(getCorePackageDir()))
  if (found) return found
  for (const install of [installViaNpm, installViaDirectDownload]) {
    const fetched = (await install(context, run)) && (await readPackage(getCorePackageDir()))
    if (fetched) return fetched
  }
  throw new Error(
    'Unable to prepare Gemini OAuth credentials automatically. Set GEMINI_CLI_OAUTH_CLIENT_ID or try again later.',
  )
}

function resolveEnv(names: string[]): string | undefined {
  return names.map(name => process.env[name]?.trim()).find(Boolean)
}

/** The tool's program on the PATH is a link into its package. */
async function readInstalledCli(): Promise<GeminiOAuthClientConfig | undefined> {
  const program = findOnPath('gemini')
  if (!program) return undefined
  const folder = dirname(dirname(await realpath(program)))
  return await readPackage(join(folder, 'node_modules', '@google', 'gemini-cli-core'))
}

/** The file with the id and the secret lies in different places, depending on the package's version. */
async function readPackage(folder: string): Promise<GeminiOAuthClientConfig | undefined> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true }).catch(() => [])
  const others = entries.filter(entry => entry.isFile() && entry.name === 'oauth2.js')
  const places = [
    ...USUAL_PLACES.map(place => join(folder, place)),
    ...others.map(({ parentPath, name }) => join(parentPath, name)),
  ]
  const path = places.find(existsSync)
  return path ? readClient(await readFile(path, 'utf8')) : undefined
}

function readClient(text: string): GeminiOAuthClientConfig | undefined {
  const clientId = CLIENT_ID.exec(text)?.[0]
  const clientSecret = CLIENT_SECRET.exec(text)?.[0]
  return clientId && clientSecret ? { clientId, clientSecret } : undefined
}

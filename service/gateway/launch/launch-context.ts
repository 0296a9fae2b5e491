import { app } from 'electron'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { reasonText } from '#contract/reasons'
import { logger } from '../../core/logger'
import { buildProxyEnv, resolveProxySettings, withoutLogin } from '../../core/proxy'
import type { StoredSettings } from '../../core/settings'
import { listConfiguredChannels } from '../../runtime-files/configured-channels'
import { getOpenClawDir, getOpenClawEntryPath, isOpenClawPresent } from '../../runtime-files/folders'
import { HOSTED, NPM_PATIENCE } from '../cli/run-openclaw'
import { getBundledBinPath, withBundledPrograms } from '../program-path'
import { resolveManagedPythonPath } from '../python/managed-python'
import { getUvMirrorEnv } from '../python/package-mirrors'
import { resolveUvCommand } from '../python/uv'

/** Variables that mark a process as a systemd service. They may be true of our own process, but not of the gateway. */
const SUPERVISED_SYSTEMD_ENV_KEYS = [
  'OPENCLAW_SYSTEMD_UNIT',
  'INVOCATION_ID',
  'SYSTEMD_EXEC_PID',
  'JOURNAL_STREAM',
]

/** API keys of the user's model providers, by the names of the variables in which the runtime looks for them. */
export interface ProviderEnv {
  providerEnv: Record<string, string>
  loadedProviderKeyCount: number
}

export interface GatewayLaunchContext {
  openclawDir: string
  entryScript: string
  gatewayArgs: string[]
  forkEnv: NodeJS.ProcessEnv
  /** The messaging channels that the gateway is to connect. Undefined when they can't be listed: it finds them by itself. */
  channels: readonly string[] | undefined
  /** Describes the launch in the log. */
  summary: string
}

/** Files of the agent runtime are missing, so another start would fail in the same way. */
export class RuntimeMissingError extends Error {}

/** Raises when the runtime isn't there. Called before a start ends other processes at the gateway's port. */
export function requireRuntime(): void {
  const folder = getOpenClawDir()
  const entry = getOpenClawEntryPath(folder)
  if (!isOpenClawPresent(folder))
    throw new RuntimeMissingError(reasonText('OpenClaw package not found at: {path}', { path: folder }))
  if (!existsSync(entry))
    throw new RuntimeMissingError(reasonText('OpenClaw entry script not found at: {path}', { path: entry }))
}

/** Builds the arguments and the environment of a launch from the present settings, keys and channels. */
export async function prepareGatewayLaunchContext(
  port: number,
  settings: StoredSettings,
  { providerEnv, loadedProviderKeyCount }: ProviderEnv,
  signal: AbortSignal,
): Promise<GatewayLaunchContext> {
  const openclawDir = getOpenClawDir()
  const entryScript = getOpenClawEntryPath(openclawDir)
  const token = settings.gatewayToken
  // The token counts before the one in `openclaw.json`, which we can't always write, and others may change as the gateway
  // runs. Other users of the computer don't see it: arguments of a utility process stand in no command line.
  const gatewayArgs = ['gateway', '--port', String(port), '--token', token, '--allow-unconfigured']
  const mode = app.isPackaged ? 'packaged' : 'dev'
  const channels = await findChannels()
  const skip = channels?.length === 0 ? '1' : ''
  const { NODE_OPTIONS: _ours, ...inherited } = withBundledPrograms()
  for (const name of SUPERVISED_SYSTEMD_ENV_KEYS) delete inherited[name]

  const forkEnv = {
    ...NPM_PATIENCE,
    ...inherited,
    ...providerEnv,
    ...(await getUvMirrorEnv()),
    ...buildProxyEnv(settings),
    OPENCLAW_GATEWAY_TOKEN: token,
    OPENCLAW_SKIP_CHANNELS: skip,
    CLAWDBOT_SKIP_CHANNELS: skip,
    ...HOSTED,
    // For a copy of the user's shell the runtime calls its own program from there, which would open the application.
    OPENCLAW_EXEC_SHELL_SNAPSHOT: '0',
    OPENCLAW_MANAGED_PYTHON: await findPython(signal),
    OPENCLAW_UV_BIN: resolveUvCommand(),
    OPENCLAW_SUPPRESS_PLUGIN_SDK_COMPAT_WARNING: '1',
  }
  const shownArgs = gatewayArgs.map(arg => (arg === token ? '[redacted]' : arg)).join(' ')
  const summary = [
    `mode=${mode}`,
    `port=${port}`,
    `entry="${entryScript}"`,
    `args="${shownArgs}"`,
    `cwd="${openclawDir}"`,
    `bundledBin=${existsSync(getBundledBinPath()) ? 'yes' : 'no'}`,
    `providerKeys=${loadedProviderKeyCount}`,
    `channels=${skip ? 'skipped(no configured channels)' : `enabled(${channels?.join(',') ?? 'unknown'})`}`,
    `proxy=${summarizeProxy(settings)}`,
  ].join(', ')
  return {
    openclawDir,
    entryScript,
    gatewayArgs,
    forkEnv,
    channels,
    summary,
  }
}

async function findChannels(): Promise<string[] | undefined> {
  try {
    return await listConfiguredChannels()
  } catch (error) {
    logger.warn('Failed to determine configured channels for gateway launch:', error)
    return undefined
  }
}

/** The path of Python, which is installed first when it is missing. Empty on failure: the gateway runs without it. */
async function findPython(signal: AbortSignal): Promise<string> {
  // A start that is given up stops waiting, but the installation goes on: others may wait for it too.
  const givenUp = signal.aborted ? null : once(signal, 'abort').then(() => null)
  try {
    return (await Promise.race([resolveManagedPythonPath(), givenUp])) ?? ''
  } catch (error) {
    logger.warn('[gateway] Failed to resolve managed Python for launch env:', error)
    return ''
  }
}

function summarizeProxy(settings: StoredSettings): string {
  if (!settings.proxyEnabled) return 'disabled'
  const { httpProxy, httpsProxy, allProxy } = resolveProxySettings(settings)
  const [http, https, all] = [httpProxy, httpsProxy, allProxy].map(address => withoutLogin(address) || '-')
  return `http=${http}, https=${https}, all=${all}`
}

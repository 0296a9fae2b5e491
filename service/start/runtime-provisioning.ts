/*
 * Deploys the preset agents, then starts the gateway and installs skills and plugins, while the
 * context merge and the command-line install run beside them. Nearly all of it is left running in
 * the background: the caller waits only for one setting to be read. The promise of the deployment
 * links the parts, since both the gateway and the additions wait for it. Failures of the single
 * steps are logged, and the main window is told how the gateway's start went.
 */
import { setImmediate } from 'node:timers/promises'
import type { GatewayManager } from '../gateway/manager'
import {
  autoInstallCliIfNeeded,
  generateCompletionCache,
  installCompletionToProfile,
} from '../gateway/cli/openclaw-cli'
import { push } from '../core/request-channel'
import { ensureLobsterPoolDeployed } from '../provisioning/lobster-pool'
import { ensureTernWickContext, repairTernWickOnlyBootstrapFiles } from '../provisioning/openclaw-workspace'
import { ensureAllBundledPluginsInstalled } from '../agents-channels/plugin-install'
import { ensurePreinstalledSkillsInstalled } from '../skills/preinstalled-skills'
import { writeMainCrashLog } from '../core/crash-log'
import { getOpenClawDir, isOpenClawPresent } from '../runtime-files/folders'
import { logger } from '../core/logger'
import { getMainWindow } from './main-window'
import { getSetting } from '../core/settings'

const SLOW_START_MS = 15_000

/** Prepares the agent runtime and starts its gateway, in the background. */
export async function provisionRuntime(gateway: GatewayManager): Promise<void> {
  // Registered before the gateway is started, so the first 'running' triggers a merge as well as
  // each later one.
  gateway.on('status', ({ state }) => {
    if (state !== 'running') return
    void attempt('Failed to re-merge TernWick context after gateway reconnect:', ensureTernWickContext)
  })

  // This promise never rejects, because attempt catches the failure. After a failed deployment the
  // gateway and the additions therefore still go ahead.
  const agentsDeployed = attempt('Failed to deploy lobster pool:', ensureLobsterPoolDeployed)
  void agentsDeployed.then(installAdditions)

  if (await getSetting('gatewayAutoStart')) void startGateway(gateway, agentsDeployed)
  else logger.info('Gateway auto-start disabled in settings')

  void mergeContext()
  void autoInstallCliIfNeeded(path => push(getMainWindow(), 'openclaw:cli-installed', path)).then(() => {
    generateCompletionCache()
    installCompletionToProfile()
  })
}

const mergeContext = () => attempt('Failed to merge TernWick context into workspace:', ensureTernWickContext)

async function installAdditions(): Promise<void> {
  // Gives way for one turn of the event loop, so that a gateway start waiting for the same promise
  // can go on before this work begins.
  await setImmediate()
  await Promise.all([
    // The context is merged again here, because the preset agents' files have just been replaced.
    attempt('Failed to repair bootstrap files:', repairTernWickOnlyBootstrapFiles).then(mergeContext),
    attempt('Failed to install preinstalled skills:', () => ensurePreinstalledSkillsInstalled()),
    attempt('Failed to install/upgrade bundled plugins:', ensureAllBundledPluginsInstalled),
  ])
}

async function startGateway(gateway: GatewayManager, agentsDeployed: Promise<void>): Promise<void> {
  const begun = Date.now()
  // Only reports the delay and doesn't abort the start. The time includes the wait for the agents.
  const slowStart = setTimeout(() => {
    const costMs = Date.now() - begun
    logger.warn(`Gateway auto-start still in progress after ${costMs}ms (UI will continue to load)`)
    push(getMainWindow(), 'gateway:starting', { costMs })
  }, SLOW_START_MS)
  try {
    await agentsDeployed
    if (!isOpenClawPresent()) {
      logger.info(
        `已跳过 Gateway 自动启动：当前安装包未内含 OpenClaw 运行时（期望路径 ${getOpenClawDir()}）。完整版请打包 build/openclaw；精简版可仅用界面与 Host API。`,
      )
      writeMainCrashLog('gateway auto-start skipped: no bundled openclaw (lite build OK)')
      return
    }
    logger.debug('Auto-starting Gateway (background)...')
    await gateway.start()
    logger.info('Gateway auto-start succeeded')
    push(getMainWindow(), 'gateway:ready', { costMs: Date.now() - begun })
  } catch (error) {
    logger.error('Gateway auto-start failed:', error)
    push(getMainWindow(), 'gateway:error', String(error))
  } finally {
    // Also runs after the early return. Otherwise a start that failed after 3 seconds would still
    // be announced as in progress at 15.
    clearTimeout(slowStart)
  }
}

/** Runs a step whose failure is only logged, because the other steps don't need it. */
async function attempt(failure: string, step: () => Promise<unknown>): Promise<void> {
  try {
    await step()
  } catch (error) {
    logger.warn(failure, error)
  }
}

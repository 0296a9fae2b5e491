import { existsSync } from 'node:fs'
import { reasonText } from '#contract/reasons'
import type { CommandOptions, CommandResult } from '../../core/run-command'
import { runScript } from '../../core/run-script'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'

/**
 * Tells the runtime that somebody else starts, watches and ends its gateway. By itself it has the user's AI programs mend
 * a gateway that fails to start, without asking, and its doctor restarts one that the system runs as a service, which
 * would take our port.
 */
export const HOSTED = {
  OPENCLAW_NO_RESPAWN: '1',
  OPENCLAW_SUPERVISOR_MODE: 'external',
  OPENCLAW_SERVICE_REPAIR_POLICY: 'external',
}

/**
 * The gateway, before it lets anybody in, and the doctor fetch missing plugins with npm. Without the internet npm would
 * try again for minutes, several times over.
 */
export const NPM_PATIENCE = { npm_config_fetch_retries: '1', npm_config_fetch_retry_mintimeout: '1000' }

/** Runs the agent runtime's command-line tool. Raises when it can't be started. */
export async function runOpenClaw(
  args: string[],
  { env = process.env, ...options }: CommandOptions,
  folder = getOpenClawDir(),
): Promise<CommandResult> {
  const entry = getOpenClawEntryPath(folder)
  if (!existsSync(entry))
    throw new Error(reasonText('OpenClaw entry script not found at {path}', { path: entry }))
  return await runScript(entry, args, {
    cwd: folder,
    ...options,
    env: { ...NPM_PATIENCE, ...env, ...HOSTED },
  })
}

import { existsSync } from 'node:fs'
import { copyFile, readFile, rename, rm } from 'node:fs/promises'
import { findObject, isJsonObject, parseJsonObject, type JsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { MAX_OUTPUT_BYTES, type CommandResult } from '../../core/run-command'
import { statFile } from '../../core/stat-file'
import { withConfigLock } from '../../runtime-files/config-mutex'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'
import { editOpenClawConfig, getOpenClawConfigPath } from '../../runtime-files/openclaw-config'
import { getBundledBinPath, withBundledPrograms } from '../program-path'
import { getUvMirrorEnv } from '../python/package-mirrors'
import { runOpenClaw } from './run-openclaw'

export const DOCTOR_FIX = ['--fix', '--yes', '--non-interactive']

/**
 * Runs the agent runtime's doctor, which looks over its installation and configuration; with `DOCTOR_FIX` it repairs
 * what it can. `args` is what follows "openclaw doctor". Raises when the doctor can't be started.
 */
export async function runDoctor(
  args: string[],
  { timeoutMs, signal }: { timeoutMs: number; signal?: AbortSignal },
  folder = getOpenClawDir(),
): Promise<CommandResult> {
  const isRepair = args.includes('--fix')
  const mode = isRepair ? 'fix' : 'diagnose'
  const hasPrograms = existsSync(getBundledBinPath()) ? 'yes' : 'no'
  logger.info(
    `Running OpenClaw doctor (mode=${mode}, entry="${getOpenClawEntryPath(folder)}", args="${['doctor', ...args].join(' ')}", cwd="${folder}", bundledBin=${hasPrograms})`,
  )
  const options = {
    timeoutMs,
    env: { ...withBundledPrograms(), ...(await getUvMirrorEnv()) },
    onCut: (output: string) =>
      logger.warn(
        `OpenClaw doctor ${output} exceeded ${MAX_OUTPUT_BYTES} bytes; truncating additional output`,
      ),
    ...(signal && { signal }),
  }
  const run = () => runOpenClaw(['doctor', ...args], options, folder)
  // With "--fix" the doctor writes back the configuration that it has read, and would undo what is saved meanwhile.
  const result = await (isRepair ? withConfigLock(() => keepingFormerConfig(run)) : run())
  if (result.timedOut) logger.error(`OpenClaw doctor timed out after ${timeoutMs}ms`)
  else logger.info(`OpenClaw doctor exited with code ${result.code}`)
  return result
}

/**
 * The doctor deletes what it doesn't know, such as a section whose name the user has mistyped. And it switches off each
 * skill that lacks a program on this computer, which hinders nothing.
 */
async function keepingFormerConfig(repair: () => Promise<CommandResult>): Promise<CommandResult> {
  const path = getOpenClawConfigPath()
  if (!existsSync(path)) return repair()
  await statFile(path)
  const copy = `${path}.before-repair-${Date.now()}`
  await copyFile(path, copy)
  const former = await readFile(copy)
  /** What the doctor has begun with. */
  let source = former
  try {
    // Rather than mend the present configuration, the doctor puts back that of the gateway's last good start, and with it
    // takes back all that was saved since. So it gets to see that one only when it can't mend.
    const lastGood = `${path}.last-good`
    const result = await withoutFile(lastGood, repair)
    if (result.code === 0 || result.timedOut || !existsSync(lastGood)) return result
    source = await readFile(lastGood)
    return await repair()
  } finally {
    const present = await readFile(path).catch(() => undefined)
    if (present?.equals(former)) {
      await rm(copy)
    } else {
      logger.warn(`The doctor has changed ${path}. The former file is kept as ${copy}.`)
      await switchSkillsOnAgain(parseJsonObject(source.toString())).catch((error: unknown) =>
        logger.warn('The skills that the doctor has switched off stay so:', error),
      )
    }
  }
}

async function withoutFile<T>(path: string, work: () => Promise<T>): Promise<T> {
  const hidden = `${path}.hidden`
  if (existsSync(path)) await rename(path, hidden)
  // It is hidden still when the application has ended during such work.
  else if (!existsSync(hidden)) return work()
  return work().finally(() => rename(hidden, path))
}

async function switchSkillsOnAgain(former: JsonObject | undefined): Promise<void> {
  // The runtime reads more than plain JSON, such as comments. Nobody knows then what was off before.
  if (!former) return
  await editOpenClawConfig(config => {
    const entries = findObject(config, 'skills', 'entries') ?? {}
    for (const [name, entry] of Object.entries(entries)) {
      const before = findObject(former, 'skills', 'entries', name)
      if (!isJsonObject(entry) || entry.enabled !== false || before?.enabled === false) continue
      if (before) entry.enabled = before.enabled
      else delete entries[name]
    }
  })
}

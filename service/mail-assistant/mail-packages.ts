import { existsSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import type { MailDependencyStatus } from '#contract/mail-assistant'
import { reasonText } from '#contract/reasons'
import { readJsonFile } from '../core/json-file'
import { findObject } from '../core/json-object'
import { sharedRun } from '../core/one-at-a-time'
import { quitSignal } from '../core/quitting'
import { runCommand } from '../core/run-command'
import { writeWholeFile } from '../core/whole-file'
import { findNpm } from '../gateway/npm'
import { getMainWorkspaceDir } from '../runtime-files/folders'
import { equipMailSkill } from './equip-mail-skill'
import { findMailSkill, listPackageFolders, timeoutText } from './mail-skill'

type Status = Extract<MailDependencyStatus, { success: true }>

/** The packages to install when the skill doesn't list its own. */
const DEFAULT_MAIL_DEPENDENCIES = [
  'dotenv',
  'imap',
  'imap-simple',
  'mailparser',
  'nodemailer',
  'socks-proxy-agent',
]

/** Long enough for a slow connection. Without a limit, an npm that hangs would hold up every later attempt. */
const INSTALL_LIMIT_MS = 10 * 60_000

/** The form of a package's name: npm takes any other text for an option, an address or a file. */
const PACKAGE_NAME = /^(@[a-z0-9][\w.~-]*\/)?[a-z0-9][\w.~-]*$/i
const PACKED = /\.(tgz|tar|tar\.gz)$/i

/** This file exists while npm works, and stays when npm is killed: a half installed package looks like a whole one. */
const getUnfinishedMark = () => join(getMainWorkspaceDir(), '.mail-packages-unfinished')

export async function getMailAssistantDependencyStatus(): Promise<Status> {
  const skill = findMailSkill()
  const requiredPackages = await listRequiredPackages(skill)
  const folders = listPackageFolders(skill)
  const isUnfinished = existsSync(getUnfinishedMark())
  const missingPackages = requiredPackages.filter(
    name => isUnfinished || !folders.some(folder => existsSync(join(folder, name, 'package.json'))),
  )
  const missing = missingPackages.length
  return {
    success: true,
    installed: missing === 0,
    installDir: getMainWorkspaceDir(),
    requiredPackages,
    missingPackages,
    message: missing
      ? `缺少 ${missing} 个运行时依赖：${missingPackages.join(', ')}`
      : '邮件助手运行时依赖已就绪。',
  }
}

async function listRequiredPackages(skill: string | undefined): Promise<string[]> {
  const manifest = skill && (await readJsonFile(join(skill, 'package.json')))
  const names = Object.keys(findObject(manifest, 'dependencies') ?? {})
  return names.length > 0 ? names : DEFAULT_MAIL_DEPENDENCIES
}

export const installMailAssistantDependencies = sharedRun(install)

async function install(run = runCommand): Promise<Status> {
  const names = await listRequiredPackages(findMailSkill())
  const strange = names.filter(name => !PACKAGE_NAME.test(name) || PACKED.test(name))
  if (strange.length > 0)
    throw new Error(reasonText('技能要求的依赖名称无效：{names}', { names: strange.join(', ') }))

  const workspace = getMainWorkspaceDir()
  await mkdir(workspace, { recursive: true })
  const manifest = join(workspace, 'package.json')
  if (!existsSync(manifest)) {
    const text = JSON.stringify({ name: 'openclaw-workspace-runtime', private: true }, null, 2)
    await writeWholeFile(manifest, `${text}\n`)
  }

  const args = ['install', '--no-audit', '--no-fund', '--', ...names]
  const { npm, start } = findNpm(run)
  const options = { cwd: workspace, timeoutMs: INSTALL_LIMIT_MS, signal: quitSignal }
  // What an earlier run has left half installed stays so until npm succeeds.
  const wasUnfinished = existsSync(getUnfinishedMark())
  await writeFile(getUnfinishedMark(), '')
  const { code, stdout, stderr, timedOut } = await start(args, options).catch(async (cause: unknown) => {
    if (!quitSignal.aborted && !wasUnfinished) await rm(getUnfinishedMark(), { force: true })
    throw new Error(reasonText('无法启动依赖安装命令 ({npm}): {reason}', { npm, reason: errorText(cause) }), {
      cause,
    })
  })
  if (code === 0 || (code !== null && !wasUnfinished)) await rm(getUnfinishedMark(), { force: true })
  if (timedOut) throw new Error(timeoutText(INSTALL_LIMIT_MS))
  if (code !== 0)
    throw new Error(
      stderr.trim() || stdout.trim() || reasonText('{npm} install 失败，退出码 {code}', { npm, code }),
    )
  await equipMailSkill()
  return await getMailAssistantDependencyStatus()
}

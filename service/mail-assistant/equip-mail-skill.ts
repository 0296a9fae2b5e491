import { existsSync } from 'node:fs'
import { chmod, rm, stat, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { MAIL_ASSISTANT_KEYS, MAIL_SKILL_SLUG, type MailKey } from '#contract/mail-assistant'
import { findObject } from '../core/json-object'
import { oneAtATime } from '../core/one-at-a-time'
import { readTextFile } from '../core/stat-file'
import { readEnv } from '../runtime-files/env-text'
import { getMainWorkspaceDir } from '../runtime-files/folders'
import {
  editWorkspaceEnv,
  readWorkspaceEnvOrFail,
  type WorkspaceEnvBlock,
} from '../runtime-files/workspace-env'
import { getSkillConfig, updateSkillConfig } from '../skills/skill-config'
import { findMailSkill } from './mail-skill'

export const MAIL_ASSISTANT_BLOCK: WorkspaceEnvBlock<MailKey> = {
  start: '# >>> TernWick Mail Assistant >>>',
  end: '# <<< TernWick Mail Assistant <<<',
  comment: '# 邮件助手配置（由 Kelvane 维护）',
  keys: MAIL_ASSISTANT_KEYS,
}

/** The page may look at the mailbox while packages are installed, or while the gateway starts. */
const takeTurn = oneAtATime()

/**
 * The published mail skill looks for the mailbox's settings and for its packages in its own folder. It is given what the
 * workspace has of both, again and again: an update replaces the folder. Settings that somebody has written there by hand
 * stay until others are saved.
 */
export const equipMailSkill = ({ isSaved = false } = {}): Promise<void> => takeTurn(() => equip(isSaved))

async function equip(isSaved: boolean): Promise<void> {
  const skill = findMailSkill()
  if (!skill) return
  await giveSettings(join(skill, '.env'), isSaved)
  const packages = join(getMainWorkspaceDir(), 'node_modules')
  const place = join(skill, 'node_modules')
  if (!existsSync(packages) || existsSync(place)) return
  // When the home folder has been moved, a former link leads nowhere.
  await rm(place, { force: true })
  await symlink(packages, place, 'junction')
}

async function giveSettings(path: string, isSaved: boolean): Promise<void> {
  const settings = await readWorkspaceEnvOrFail(MAIL_ASSISTANT_BLOCK)
  const former = await stat(path).catch(() => undefined)
  const text = former ? await readTextFile(path) : ''
  const hasOurs = text.includes(MAIL_ASSISTANT_BLOCK.start)
  const hasOthers = !hasOurs && MAIL_ASSISTANT_KEYS.some(key => readEnv(text).has(key))
  if (hasOthers && !isSaved) return
  if (!former && Object.keys(settings).length === 0) return
  // The file holds a password, or will.
  if (former) await chmod(path, former.mode & 0o700)
  // Ours have to stand in our block: in lines of others, the password would outlast the mailbox.
  if (hasOthers) await editWorkspaceEnv(MAIL_ASSISTANT_BLOCK, () => ({}), path)
  await editWorkspaceEnv(MAIL_ASSISTANT_BLOCK, () => settings, path)
  if (hasOurs && readEnv(await readTextFile(path)).size === 0) await rm(path)
}

/**
 * Has the runtime tell its agents of the skill, which it does only while these variables are set. The skill itself takes
 * the mailbox from its file. Variables of the computer, and those that somebody has given the skill, stay as they are.
 */
export async function offerMailSkill(): Promise<void> {
  const { IMAP_USER } = await readWorkspaceEnvOrFail(MAIL_ASSISTANT_BLOCK)
  if (!IMAP_USER) return
  const wanted = { PROVIDER: 'custom', USERNAME: 'in .env', PASSWORD: 'in .env' }
  const given = findObject(await getSkillConfig(MAIL_SKILL_SLUG), 'env')
  const missing = Object.entries(wanted).filter(([name]) => !process.env[name] && !given?.[name])
  const env = Object.fromEntries(missing)
  const outcome = await updateSkillConfig(MAIL_SKILL_SLUG, { env, shown: { env: {} } })
  if (!outcome.success) throw new Error(outcome.error)
}

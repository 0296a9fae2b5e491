import { app } from 'electron'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, dirname, join, resolve } from 'node:path'
import { MAIL_SKILL_SLUG } from '#contract/mail-assistant'
import { reasonText } from '#contract/reasons'
import { APPLICATION_FOLDER } from '../core/folders'
import { runScript } from '../core/run-script'
import { getMainWorkspaceDir, getOpenClawSkillsDir } from '../runtime-files/folders'

/** How many folders above the working folder are searched for the skill that a developer works on. */
const LEVELS_ABOVE = 4

/** The folder of the installed mail skill. */
export function findMailSkill(): string | undefined {
  const places = [getOpenClawSkillsDir(), join(getMainWorkspaceDir(), 'skills')]
  // These places count only in a source tree: an installed application may be started from a folder into which anybody
  // can put programs.
  if (!app.isPackaged) {
    for (let level = 0; level <= LEVELS_ABOVE; level++) {
      places.push(resolve(...Array<string>(level).fill('..'), 'local-workspace', 'skills'))
    }
  }
  return places
    .map(place => join(place, MAIL_SKILL_SLUG))
    .find(folder => ['SKILL.md', 'package.json'].every(file => existsSync(join(folder, file))))
}

/** The folders of packages in which the skill's scripts look. */
export function listPackageFolders(skill = findMailSkill()): string[] {
  const lookedUp = [getMainWorkspaceDir(), ...(skill ? [skill] : [])].flatMap(
    folder => createRequire(join(folder, 'package.json')).resolve.paths('any') ?? [],
  )
  const ours = [APPLICATION_FOLDER, dirname(APPLICATION_FOLDER)].map(folder => join(folder, 'node_modules'))
  return [...new Set([...lookedUp, ...ours])]
}

/** Runs one of the skill's scripts and returns its output. When it fails, the error has the script's own message. */
export async function runMailScript(path: string, args: string[], timeoutMs: number): Promise<string> {
  const skill = findMailSkill()
  if (!skill) throw new Error(reasonText('未找到技能目录：{name}', { name: MAIL_SKILL_SLUG }))
  const script = join(skill, path)
  if (!existsSync(script)) throw new Error(reasonText('未找到脚本文件：{path}', { path: script }))
  const folders = [process.env.NODE_PATH, ...listPackageFolders(skill)]
  const { code, stdout, stderr, timedOut } = await runScript(script, args, {
    cwd: skill,
    timeoutMs,
    env: { ...process.env, NODE_PATH: folders.filter(Boolean).join(delimiter) },
  })
  if (timedOut) throw new Error(timeoutText(timeoutMs))
  if (code !== 0) throw new Error(stderr.trim() || stdout.trim() || reasonText('进程退出码 {code}', { code }))
  return stdout.trim()
}

export const timeoutText = (timeoutMs: number): string =>
  reasonText('执行超时（{seconds}s）', { seconds: Math.round(timeoutMs / 1000) })

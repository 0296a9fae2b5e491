import type { SkillConfigEntry, SkillConfigUpdate } from '#contract/skills'
import {
  assignGiven,
  findObject,
  isJsonObject,
  objectAt,
  ownValue,
  textOf,
  trimmedText,
  type JsonObject,
} from '../core/json-object'
import { logger } from '../core/logger'
import { editRuntimeFile, getOpenClawConfigPath, readOpenClawConfig } from '../runtime-files/openclaw-config'
import { refuseOtherForm } from '../runtime-files/other-form'

type Outcome = { success: true } | { success: false; error: string }
/** The fields may have any type, as a request sent them. */
type SkillRequest = { readonly [F in keyof SkillConfigUpdate]?: unknown }

/** The settings of each skill in the agent runtime's configuration. */
export async function getAllSkillConfigs(): Promise<Record<string, SkillConfigEntry>> {
  const entries = findObject(await readOpenClawConfig(), 'skills', 'entries') ?? {}
  return Object.fromEntries(
    Object.entries(entries).filter((entry): entry is [string, SkillConfigEntry] => isJsonObject(entry[1])),
  )
}

export async function getSkillConfig(skillKey: string): Promise<SkillConfigEntry | undefined> {
  return ownValue(await getAllSkillConfigs(), skillKey)
}

/** Changes a skill's key and its environment variables. */
export async function updateSkillConfig(skillKey: unknown, update: SkillRequest): Promise<Outcome> {
  try {
    const key = textOf(skillKey)
    if (!key.trim()) throw new Error('skillKey is required')
    await editSkills(entryOf => change(entryOf(key), update))
    return { success: true }
  } catch (error) {
    logger.error('Failed to update skill config:', error)
    return { success: false, error: String(error) }
  }
}

export async function setSkillsEnabled(skillKeys: readonly string[], enabled: boolean): Promise<void> {
  if (skillKeys.length === 0) return
  await editSkills(entryOf => {
    for (const key of skillKeys) entryOf(key).enabled = enabled
  })
}

async function editSkills(edit: (entryOf: (skillKey: string) => SkillConfigEntry) => void): Promise<void> {
  await editRuntimeFile(getOpenClawConfigPath(), document => {
    refuseOtherForm(document, ['skills', 'entries'])
    edit(skillKey => objectAt(document, 'skills', 'entries', skillKey))
  })
}

/**
 * The form shows only texts, and without the blanks around them: whatever else is stored stays. So does what was written
 * into the entry since the form was filled in.
 */
function change(entry: SkillConfigEntry, { apiKey, env, shown }: SkillRequest): void {
  if (typeof apiKey === 'string' && apiKey !== findObject(shown)?.apiKey) setText(entry, 'apiKey', apiKey)
  if (!isJsonObject(env)) return
  const sent = Object.entries(env).map(([name, value]) => [name.trim(), textOf(value)] as const)
  const variables = objectAt(entry, 'env')
  const before = findObject(shown, 'env')
  for (const name of Object.keys(before ?? variables)) {
    if (typeof variables[name] === 'string' && !sent.some(([key]) => key === name)) delete variables[name]
  }
  for (const [name, value] of sent) if (name && value !== before?.[name]) setText(variables, name, value)
  if (Object.keys(variables).length === 0) delete entry.env
}

/** A blank text removes the stored one. */
function setText(target: JsonObject, key: string, text: string): void {
  const value = text.trim()
  if (value !== trimmedText(ownValue(target, key))) assignGiven(target, { [key]: value || null })
}

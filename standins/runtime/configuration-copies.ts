import { copyFileSync, existsSync, statSync } from 'node:fs'
import type { JsonObject } from './capability'
import { inRuntimeFolder, writeRecord } from './runtime-folder'

const CONFIG = 'openclaw.json'
const FORMER = `${CONFIG}.bak`
const LAST_GOOD = `${CONFIG}.last-good`

/** For changes that the runtime itself makes: it keeps the former file. */
export function writeConfig(config: JsonObject): void {
  copy(CONFIG, FORMER)
  writeRecord(CONFIG, config)
}

/** Called when the gateway works with the present file. */
export const rememberConfig = (): boolean => copy(CONFIG, LAST_GOOD)

/** Returns false when the gateway has never worked. */
export const restoreLastGood = (): boolean => copy(LAST_GOOD, CONFIG)

/** A file that has lost more than half of its length counts as an accident: the former one takes its place. */
export function undoAccident(): void {
  if (sizeOf(CONFIG) * 2 < sizeOf(LAST_GOOD)) copy(FORMER, CONFIG)
}

function copy(from: string, to: string): boolean {
  if (!existsSync(inRuntimeFolder(from))) return false
  copyFileSync(inRuntimeFolder(from), inRuntimeFolder(to))
  return true
}

const sizeOf = (name: string): number => statSync(inRuntimeFolder(name), { throwIfNoEntry: false })?.size ?? 0

import { reasonText } from '#contract/reasons'
import { findObject, isJsonObject, ownValue } from '../core/json-object'
import type { OpenClawConfig } from './openclaw-config'

/**
 * Refuses to change a section that somebody has written in another form: it would be lost. An empty section counts as
 * missing.
 */
export function refuseOtherForm(
  config: OpenClawConfig,
  path: string[],
  form: 'an object' | 'a list' = 'an object',
): void {
  const parent = path.slice(0, -1)
  if (parent.length > 0) refuseOtherForm(config, parent)
  const value = ownValue(findObject(config, ...parent) ?? {}, path.at(-1) ?? '')
  const isEmpty = !value || (typeof value === 'object' && Object.keys(value).length === 0)
  if (isEmpty || (form === 'a list' ? Array.isArray(value) : isJsonObject(value))) return
  const section = path.join('.')
  throw new TypeError(
    reasonText('"{section}" in openclaw.json holds something else than {form}', { section, form }),
  )
}

/*
 * Gathers the Japanese texts into one dictionary, exported as default.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { common } from './common'

const dictionary: Translated<English> = { common }

export default dictionary

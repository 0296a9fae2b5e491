import type { Capability } from './capability'
import { freshModelKeys, modelKeys, type ModelKeyState } from './model-keys'

/** Everything the providers remember. It lives in memory and ends with the program. */
export interface ProvidersState {
  modelKeys: ModelKeyState
}

export const freshState = (): ProvidersState => ({ modelKeys: freshModelKeys() })

export const capabilities: readonly Capability[] = [modelKeys]

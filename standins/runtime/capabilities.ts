import type { Capability } from './capability'
import { version } from './version'

export const capabilities: readonly Capability[] = [version]

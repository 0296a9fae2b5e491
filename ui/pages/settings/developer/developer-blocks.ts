import type { ComponentType } from 'react'

/** What the developer section shows, from the top: a file beside this one for each, drawn as a `DeveloperBlock`. */
export const DEVELOPER_BLOCKS: readonly ComponentType[] = []

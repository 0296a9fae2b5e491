import { createRequire } from 'node:module'

/** Loads the package that calls native libraries. An `import` would load it at every start, also where nobody needs it. */
export const loadKoffi = () => createRequire(import.meta.url)('koffi') as typeof import('koffi')

/*
 * Prints the version named in `files/package.json` and returns 0.
 */
import type { Capability } from './capability'
import manifest from './files/package.json'

export const version: Capability = {
  commands: {
    '--version'() {
      console.log(manifest.version)
      return 0
    },
  },
}

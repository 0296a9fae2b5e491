/** Runs for one window what its bridge script wants of the computer: a call that hangs stops that window alone. */
import { hash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { kitStandin } from './kit-standin'
import { answerParent } from './process-calls'

export const nativeFunctions = {
  existsSync: (path: string) => existsSync(path),
  hash: (algorithm: string, text: string, encoding: 'hex') => hash(algorithm, text, encoding),
  callKit: (...call: unknown[]) => kitStandin()?.call(...call),
  kitCameras: () => kitStandin()?.cameras() ?? [],
}

answerParent(nativeFunctions)
process.on('disconnect', () => process.exit())

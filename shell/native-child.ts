/**
 * Answers the native calls of one window's bridge script. Each window has a process of its own for them, so that a
 * call that hangs stops no other window.
 */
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

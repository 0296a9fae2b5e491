import { expect, test } from 'vitest'
import { whenEnded, type Stage } from './start-stages'

test.each<[stage: Stage, exitCode: number, hasShownWindow: boolean, next: string]>([
  ['running in Electron', 1, false, 'start our own shell'],
  ['running in Electron', 1, true, 'say why'],
  ['running in Electron', 0, false, 'say why'], // another application runs already
  ['running in our own shell', 1, false, 'say why'],
  ['quitting', 1, false, 'exit'],
])('an application that ends while %s, with code %i, window shown: %s: %s', (stage, exitCode, seen, next) => {
  expect(whenEnded(stage, exitCode, seen)).toBe(next)
})

import { fstatSync, openSync, readSync, rmSync } from 'node:fs'
import { resolve } from 'node:path'

/** The log goes on for a while after the words that tell why the application ends. */
const LAST_WORDS = 5000

/** Where the application's log goes, and what it says before it has one: the terminal, or an open file. */
export type Output = 'inherit' | number

/**
 * In a terminal, the log goes to a file: it would bury what a newcomer has to read there. An application that is running
 * already keeps its own.
 */
export function openOutput(isRunning: boolean): Output {
  if (!process.stdout.isTTY) return 'inherit'
  const file = resolve('dist-electron', isRunning ? 'second-output.log' : 'output.log')
  if (!isRunning) console.log(`The application's log goes to ${file}.`)
  rmSync(file, { force: true })
  return openSync(file, 'a+')
}

/** Shows why the application has ended, unless its whole output is on the screen or the user has ended it. */
export function tellEnd(output: Output, exitCode: number): void {
  if (output === 'inherit') return
  const { size } = fstatSync(output)
  const lastWords = Buffer.alloc(Math.min(size, LAST_WORDS))
  readSync(output, lastWords, 0, lastWords.length, size - lastWords.length)
  if (exitCode !== 0) console.error(lastWords.toString())
  // An application that finds another one running gives way to it without a word.
  else if (size === 0) console.log('Kelvane is running already.')
}

/*
 * Offers a fixed list of words for the shell to complete after `openclaw`: it stores the list,
 * adds the line to the user's bash profile, or prints it.
 */
import { appendFileSync, existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Capability } from './capability'
import { inRuntimeFolder, writeRecord } from './runtime-folder'

const COMMANDS = ['--version', 'completion', 'doctor', 'gateway']
const CACHE = 'completions/commands.json'

/** The words that a shell offers after "openclaw". */
export const completion: Capability = {
  commands: {
    completion(args) {
      if (args.includes('--write-state')) writeRecord(CACHE, COMMANDS)
      else if (args.includes('--install')) addToProfile(join(homedir(), '.bashrc'))
      else console.log(script())
      return 0
    },
  },
}

const script = () => `complete -W "${COMMANDS.join(' ')}" openclaw`

function addToProfile(profile: string): void {
  if (!existsSync(inRuntimeFolder(CACHE))) writeRecord(CACHE, COMMANDS)
  const present = existsSync(profile) ? readFileSync(profile, 'utf8') : ''
  // Installing twice adds nothing, since the exact line is already there. A changed word list
  // makes a different line, which is appended.
  if (!present.includes(script())) appendFileSync(profile, `\n${script()}\n`)
}

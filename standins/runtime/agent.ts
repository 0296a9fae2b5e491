import { sync as runProgram } from 'cross-spawn'
import { isUtf8 } from 'node:buffer'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, extname, join } from 'node:path'
import { drawBars } from './bar-chart'
import type { JsonObject } from './capability'
import { inRuntimeFolder } from './runtime-folder'
import { isOffered } from './skills'

/** What a tool has found. A tool that can't do its work throws instead. */
export interface Finding {
  text: string
  picture?: Buffer
}

export interface ToolCall {
  name: string
  input: JsonObject
  run: () => Finding
}

interface Step {
  thinking: string
  call: ToolCall
}

const ATTACHED = /\[media attached: (.+?) \([^()]*\) \| \1\]/g
const ADDRESS = /https?:\/\/[^\s)]+/
const MAIL_SKILL = 'imap-smtp-email'
const MOST_QUOTED = 600
const HANDS =
  'No language model stands behind me, but my hands work: attach a **file**, or ask me to **draw** a chart, to **write** a note or to open a web address.'

/**
 * Uses the tools that the message asks for. Returns the answer, made of what they have found. `workspace` is the agent's
 * folder.
 */
export function* answerTo(
  message: string,
  workspace = inRuntimeFolder('workspace'),
): Generator<Step, string, Finding | Error> {
  const words = message.replace(ATTACHED, '').trim()
  const said: string[] = []
  const use = function* (
    thinking: string,
    call: ToolCall,
    tell = (found: string) => found,
  ): Generator<Step, void, Finding | Error> {
    const finding = yield { thinking, call }
    said.push(finding instanceof Error ? `That didn’t work: ${finding.message}.` : tell(finding.text))
  }

  for (const [, path = ''] of message.matchAll(ATTACHED))
    yield* use(
      'What was attached says more than I could guess.',
      read(path),
      extname(path) === '.png' ? undefined : beginningOf,
    )
  const [address] = ADDRESS.exec(words) ?? []
  if (address) yield* use('The address may answer this. I’ll have a look.', fetchPage(address))
  if (/\b(inbox|mails?)\b|邮件/i.test(words) && isOffered(MAIL_SKILL)) {
    const script = inRuntimeFolder('skills', MAIL_SKILL, 'scripts', 'imap.js')
    yield* use('I have a skill for mail.', runScript(process.execPath, script, 'check'), beginningOf)
  }
  if (/\b(draw|chart|picture)\b/i.test(words))
    yield* use('A picture shows it faster than words.', draw(words))
  if (/\b(write|note|save)\b|写下/i.test(words)) {
    const path = join(workspace, 'note.md')
    yield* use('This should outlast our talk.', write(path, words), () => `It is written down in ${path}`)
  }
  return said.join('\n\n') || `You said: ${words}\n\n${HANDS}`
}

function read(path: string): ToolCall {
  const wordReader = inRuntimeFolder('skills', 'word-files', 'scripts', 'read.py')
  // Python is the one that the application has installed for its agents.
  const python = process.env['OPENCLAW_MANAGED_PYTHON'] || 'python3'
  if (extname(path) === '.docx' && existsSync(wordReader)) return runScript(python, wordReader, path)
  const run = () => {
    const content = readFileSync(path)
    if (extname(path) === '.png') return { text: 'That is a picture.', picture: content }
    if (!isUtf8(content)) throw new Error(`${basename(path)} is no text, and I have no skill for it`)
    return { text: content.toString() }
  }
  return { name: 'read', input: { path }, run }
}

function runScript(program: string, script: string, argument: string): ToolCall {
  const run = () => {
    const { status, stdout, stderr } = runProgram(program, [script, argument], { encoding: 'utf8' })
    if (status !== 0) throw new Error(stderr || `there is no ${basename(program)} on this computer`)
    return { text: stdout }
  }
  return { name: 'exec', input: { command: `"${program}" "${script}" "${argument}"` }, run }
}

function beginningOf(text: string): string {
  const words = text.trim()
  const shown = words.length > MOST_QUOTED ? `${words.slice(0, MOST_QUOTED)} …` : words
  return `I’ve read it:\n\n${shown.replaceAll(/^/gm, '> ')}`
}

const fetchPage = (url: string): ToolCall => ({
  name: 'web_fetch',
  input: { url, maxChars: 20_000 },
  run: () => {
    throw new Error('403 Forbidden')
  },
})

function draw(words: string): ToolCall {
  const lengths = words.split(/\s+/).map(word => word.length)
  const run = () => ({ text: 'Each bar is a word, as long as its letters.', picture: drawBars(lengths) })
  return { name: 'draw', input: { bars: lengths }, run }
}

function write(path: string, words: string): ToolCall {
  const content = `${words}\n`
  const run = () => {
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, content)
    return { text: `Successfully wrote ${Buffer.byteLength(content)} bytes to ${path}` }
  }
  return { name: 'write', input: { path, content }, run }
}

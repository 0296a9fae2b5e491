import { existsSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join, parse, resolve } from 'node:path'
import type { Interface } from 'node:readline/promises'
import type { OpenDialog } from '../shell/dialog'
import type { LaunchedApplication } from '../shell/launch'
import { hasDesktop } from '../shell/operating-system'

/** Answers the application's dialogs, which our own shell doesn't draw, until the application has ended. */
export async function answerDialogs(application: LaunchedApplication, terminal?: Interface): Promise<never> {
  const closed = new AbortController()
  terminal?.once('close', () => closed.abort())
  /** Answers nothing when the terminal is closed, or was before. */
  const readLine = () => terminal?.question('', { signal: closed.signal }).catch(() => undefined)
  for (;;) {
    const dialog = await application.command('nextDialog')
    const answer = await answerTo(dialog, application, readLine).catch((error: unknown) =>
      console.error('A dialog was cancelled:', error),
    )
    await application.command('answerDialog', answer)
  }
}

/** Returns nothing to cancel the dialog. */
async function answerTo(
  { kind, options }: OpenDialog,
  application: LaunchedApplication,
  readLine: () => Promise<string | undefined> | undefined,
): Promise<unknown> {
  if (kind === 'save') {
    const path = freePath(options.defaultPath ?? 'file')
    console.log(`The application saves a file as ${path}.`)
    return path
  }
  if (kind === 'open' && hasDesktop)
    return application.command('chooseFiles', options.properties?.includes('multiSelections') ?? false)

  const buttons = kind === 'message' ? (options.buttons ?? []) : []
  if (kind === 'message' && !buttons.length) return console.log(`The application says: ${options.message}`)
  const choices = buttons.map((label, index) => `\n${index + 1}  ${label}`).join('')
  console.log(
    kind === 'open'
      ? 'The application wants to open a file. Type its path, or only Enter to cancel.'
      : `The application asks: ${options.message}${choices}`,
  )
  const line = (await readLine())?.trim()
  if (line === undefined) return console.log('Nobody can answer without a terminal: cancelled.')
  if (kind === 'open') return line ? [resolve(line.replace(/^~(?=\/)/, userInfo().homedir))] : undefined
  return buttons[Number(line) - 1] === undefined ? undefined : Number(line) - 1
}

/** The path itself, or one beside it when there is a file already: "talk (1).wav". */
function freePath(path: string): string {
  const { dir, name, ext } = parse(path)
  let free = path
  for (let count = 1; existsSync(free); count++) free = join(dir, `${name} (${count})${ext}`)
  return free
}

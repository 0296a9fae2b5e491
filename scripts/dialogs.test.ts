import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline/promises'
import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import { answerDialog, dialog, nextDialog } from '../shell/dialog'
import type { LaunchedApplication } from '../shell/launch'
import { answerDialogs } from './dialogs'

test('dialogs are cancelled in tests, and answered by npm start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'dialogs-'))
  const defaultPath = join(folder, 'talk.wav')
  expect(await dialog.showSaveDialog({ defaultPath })).toMatchObject({ canceled: true })

  const commands = { nextDialog, answerDialog } as Record<string, (answer: unknown) => unknown>
  const application = { command: async (name: string, answer: unknown) => commands[name]?.(answer) }
  const keyboard = new PassThrough()
  const terminal = createInterface({ input: keyboard })
  void answerDialogs(application as unknown as LaunchedApplication, terminal)
  writeFileSync(defaultPath, 'an earlier one')
  expect(await dialog.showSaveDialog({ defaultPath })).toMatchObject({
    filePath: join(folder, 'talk (1).wav'),
  })
  rmSync(folder, { recursive: true })

  const question = { message: 'Sure?', buttons: ['Yes', 'No'], cancelId: 1 }
  for (const [typed, response] of Object.entries({ '1': 0, '7': 1, '': 1 })) {
    vi.spyOn(console, 'log').mockImplementation(words => {
      if (String(words).startsWith('The application asks')) setImmediate(() => keyboard.write(`${typed}\n`))
    })
    expect(await dialog.showMessageBox(question)).toMatchObject({ response })
  }
  // Nobody types now: a message without a choice must not keep the next dialog waiting.
  vi.spyOn(console, 'log').mockReturnValue()
  expect(await dialog.showMessageBox({ message: 'The settings are damaged.' })).toBeDefined()

  // Ctrl+D closes the terminal while it asks. Nobody can answer later questions either.
  const answers = [dialog.showMessageBox(question), dialog.showMessageBox(question)]
  await vi.waitFor(() => expect(console.log).toHaveBeenLastCalledWith(expect.stringContaining('asks: Sure?')))
  terminal.close()
  expect(await Promise.all(answers)).toMatchObject([{ response: 1 }, { response: 1 }])
})

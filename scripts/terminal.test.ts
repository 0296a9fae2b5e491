import { createInterface } from 'node:readline/promises'
import { PassThrough } from 'node:stream'
import { afterEach, expect, test, vi } from 'vitest'
import type { LaunchedApplication } from '../shell/launch'
import { useTestFolder } from '../service/core/test-folder'
import { changeKit, readKit } from '../standins/kit/record'
import { offerChoices, tellOfHiddenWindow } from './terminal'

const folder = useTestFolder()

afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

test('an item whose name has changed since it was listed isn’t clicked: the new list appears', async () => {
  let menu = [{ path: 'Navigate: Chat', enabled: true }]
  const clicked: unknown[] = []
  const application = {
    command: async (name: string, path: string) => (name === 'state' ? { menu } : clicked.push(path)),
  }
  const print = vi.spyOn(console, 'log').mockReturnValue()
  const keyboard = new PassThrough()
  offerChoices(createInterface({ input: keyboard }), application as unknown as LaunchedApplication)
  const type = async (line: string, shown: string) => {
    keyboard.write(`${line}\n`)
    await vi.waitFor(() => expect(print.mock.lastCall?.[0]).toContain(shown))
  }

  await type('', 'Menu: Navigate: Chat')
  const listed = String(print.mock.lastCall?.[0])
  const number = /(\d+) {2}Menu/.exec(listed)?.[1] ?? ''
  menu = [{ path: 'Gehe zu: Chat', enabled: true }]
  await type(number, 'Menu: Gehe zu: Chat')
  expect(clicked).toEqual([])
  keyboard.write(`${number}\n`)
  await vi.waitFor(() => expect(clicked).toEqual(['Gehe zu: Chat']))
})

test('the number that pulls the kit out also plugs it in again', async () => {
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, folder.at())
  const print = vi.spyOn(console, 'log').mockReturnValue()
  changeKit({ attached: true })
  const keyboard = new PassThrough()
  offerChoices(createInterface({ input: keyboard }))
  keyboard.write('\n')
  await vi.waitFor(() => expect(print).toHaveBeenCalled())
  for (const attached of [false, true]) {
    keyboard.write('1\n')
    await vi.waitFor(() => expect(readKit().attached).toBe(attached))
  }
})

test('a window that was closed into the tray can be found again', async () => {
  const print = vi.spyOn(console, 'log').mockReturnValue()
  const watch = async (...moments: { visible: boolean }[][]) => {
    const command = async () => {
      const windows = moments.shift()
      if (!windows) throw new Error('The application has ended')
      return { windows, tray: { items: [{ path: 'Show Kelvane' }] } }
    }
    await expect(tellOfHiddenWindow({ command } as unknown as LaunchedApplication)).rejects.toThrow('ended')
  }
  const shown = [{ visible: true }]
  const hidden = [{ visible: false }]
  await Promise.all([watch(shown, hidden, hidden), watch(shown, [])])
  expect(print.mock.calls).toEqual([[expect.stringContaining('"Tray: Show Kelvane"')]])
})

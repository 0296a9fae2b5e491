import { createInterface } from 'node:readline/promises'
import { PassThrough } from 'node:stream'
import { expect, test, vi } from 'vitest'
import type { LaunchedApplication } from '../shell/launch'
import { offerChoices } from './terminal'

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

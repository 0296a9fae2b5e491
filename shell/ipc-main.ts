import type { IpcMain, IpcMainInvokeEvent } from 'electron'

type Answer = (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown

const answers = new Map<string, Answer>()

export const ipcMain: Pick<IpcMain, 'handle' | 'removeHandler'> = {
  handle(channel, answer) {
    if (answers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    answers.set(channel, answer)
  },
  removeHandler: channel => void answers.delete(channel),
}

/** Carries a page's request to its handler. */
export async function answerRequest(
  event: IpcMainInvokeEvent,
  channel: string,
  args: unknown[],
): Promise<unknown> {
  const answer = answers.get(channel)
  if (!answer) throw new Error(`No handler registered for '${channel}'`)
  return await answer(event, ...args)
}

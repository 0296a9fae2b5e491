import { ipcMain, type BrowserWindow, type WebContents } from 'electron'
import type { EventArgs, EventChannel, InternalRequests, Requests, UnheardEvents } from '#contract/channels'

type Answered = Requests & InternalRequests
type Pushed = { [E in EventChannel]: EventArgs<E> } & UnheardEvents
type Answer<C extends keyof Answered> = ReturnType<Answered[C]> | Promise<Awaited<ReturnType<Answered[C]>>>

/** Answers a request channel. A failure that is raised fails the page's request with its message. */
export function handle<C extends keyof Answered>(
  channel: C,
  answer: (...args: Parameters<Answered[C]>) => Answer<C>,
): void {
  handleFrom(channel, (_sender, ...args) => answer(...args))
}

/** As `handle`, for an answer that depends on which page asks. */
export function handleFrom<C extends keyof Answered>(
  channel: C,
  answer: (sender: WebContents, ...args: Parameters<Answered[C]>) => Answer<C>,
): void {
  ipcMain.handle(channel, (event, ...args) => answer(event.sender, ...(args as Parameters<Answered[C]>)))
}

/** Tells a window's page something; nothing happens when the window is gone. */
export function push<E extends keyof Pushed>(
  window: BrowserWindow | null | undefined,
  event: E,
  ...args: Pushed[E]
): void {
  if (window && !window.isDestroyed()) window.webContents.send(event, ...args)
}

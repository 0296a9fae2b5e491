import { IPC_HANDLERS_READY_CHANNEL } from '#contract/channels'
import { handle } from '../core/request-channel'

let open: () => void
const opened = new Promise<void>(resolve => {
  open = resolve
})

/** The bridge sends this request first, and holds the page's own requests back until it is answered. */
export function answerWhenHandlersAreReady(): void {
  handle(IPC_HANDLERS_READY_CHANNEL, () => opened)
}

export function markIpcHandlersReady(): void {
  open()
}

import type { Writable } from 'node:stream'

/** A stream whose reader has stopped is closed when more than this waits for it in memory. */
const MAX_WAITING_BYTES = 4 * 1024 * 1024

/** Passes the service process's events on to the open event streams of the Host API. */
export class HostEventBus {
  readonly clients = new Set<Writable>()

  /** Sends every event from now on to a response whose head is already written. */
  addSseClient(response: Writable): void {
    this.clients.add(response)
    response.once('close', () => this.clients.delete(response))
  }

  emit(eventName: string, payload: unknown): void {
    const frame = `event: ${eventName}\ndata: ${JSON.stringify(payload ?? null)}\n\n`
    for (const client of this.clients) {
      try {
        // Measured before writing: a single event may be larger than that.
        if (client.writableLength > MAX_WAITING_BYTES) client.destroy()
        else client.write(frame)
      } catch {
        this.clients.delete(client)
      }
    }
  }

  closeAll(): void {
    for (const client of this.clients) client.end()
    this.clients.clear()
  }
}

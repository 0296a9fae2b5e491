import type { Writable } from 'node:stream'

/** A stream whose reader has stopped is closed when more than this waits for it in memory, beside the largest event. */
const MAX_WAITING_BYTES = 4 * 1024 * 1024

/** Passes the service process's events on to the open event streams of the Host API. */
export class HostEventBus {
  readonly clients = new Set<Writable>()
  /** In bytes. Also a reader that keeps up may still be taking this event in when the next one comes. */
  private largestEvent = 0

  /** Sends every event from now on to a response whose head is already written. */
  addSseClient(response: Writable): void {
    this.clients.add(response)
    response.once('close', () => this.clients.delete(response))
  }

  emit(eventName: string, payload: unknown): void {
    const frame = `event: ${eventName}\ndata: ${JSON.stringify(payload ?? null)}\n\n`
    this.largestEvent = Math.max(this.largestEvent, Buffer.byteLength(frame))
    for (const client of this.clients) {
      try {
        if (client.writableLength > MAX_WAITING_BYTES + this.largestEvent) client.destroy()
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

interface PendingRequest {
  resolve: (payload: unknown) => void
  reject: (error: Error) => void
  timeout: NodeJS.Timeout
}

/** The requests that wait for the gateway's answer. */
export class PendingRequests {
  readonly #entries = new Map<string, PendingRequest>()

  get size(): number {
    return this.#entries.size
  }

  add(id: string, timeoutMs: number, timeoutMessage: string): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const timeout = setTimeout(() => this.reject(id, new Error(timeoutMessage)), timeoutMs)
      this.#entries.set(id, { resolve, reject, timeout })
    })
  }

  /** Returns false when no request with this id is waiting (any more). */
  resolve(id: string, payload: unknown): boolean {
    const entry = this.#take(id)
    entry?.resolve(payload)
    return entry !== undefined
  }

  reject(id: string, error: Error): boolean {
    const entry = this.#take(id)
    entry?.reject(error)
    return entry !== undefined
  }

  rejectAll(error: Error): void {
    for (const id of [...this.#entries.keys()]) this.reject(id, error)
  }

  #take(id: string): PendingRequest | undefined {
    const entry = this.#entries.get(id)
    this.#entries.delete(id)
    clearTimeout(entry?.timeout)
    return entry
  }
}

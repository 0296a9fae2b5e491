import { once } from 'node:events'
import { connect, type Socket } from 'node:net'

/** Connects through a SOCKS5 proxy as Chromium does: without a login, and by the host's name, not its address. */
export async function connectThroughSocks(proxy: URL, host: string, port: number): Promise<Socket> {
  const socket = connect(Number(proxy.port) || 1080, proxy.hostname)
  try {
    socket.write(Buffer.from([5, 1, 0]))
    const [, method] = await read(socket, 2)
    if (method !== 0) throw new Error('net::ERR_SOCKS_CONNECTION_FAILED')
    const name = Buffer.from(host)
    socket.write(Buffer.from([5, 1, 0, 3, name.length, ...name, port >> 8, port & 255]))
    const [, refusal, , kind, first = 0] = await read(socket, 5)
    if (refusal !== 0) throw new Error('net::ERR_SOCKS_CONNECTION_FAILED')
    // What follows is the proxy's own address, whose length depends on its kind, and a port.
    const length = kind === 3 ? first + 1 : kind === 4 ? 16 : 4
    await read(socket, length - 1 + 2)
    return socket
  } catch (error) {
    socket.destroy()
    throw error
  }
}

async function read(socket: Socket, length: number): Promise<Buffer> {
  for (;;) {
    const bytes = socket.read(length) as Buffer | null
    if (bytes?.length === length) return bytes
    if (socket.readableEnded) throw new Error('net::ERR_SOCKS_CONNECTION_FAILED')
    await Promise.race([once(socket, 'readable'), once(socket, 'end')])
  }
}

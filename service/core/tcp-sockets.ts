import { readFileSync } from 'node:fs'

export interface TcpSocket {
  localPort: number
  /** 0 while it listens. */
  remotePort: number
  /** Whose it is. */
  uid: number
  inode: string
}

/** All of this computer's, those of other users included. Undefined where the system doesn't tell: only Linux does. */
export function listTcpSockets(): TcpSocket[] | undefined {
  const sockets = readTable('/proc/net/tcp')
  // Without the newer kind of addresses there is no such table.
  return sockets && [...sockets, ...(readTable('/proc/net/tcp6') ?? [])]
}

function readTable(path: string): TcpSocket[] | undefined {
  try {
    return readFileSync(path, 'utf8').trim().split('\n').slice(1).map(readRow)
  } catch {
    return undefined
  }
}

function readRow(row: string): TcpSocket {
  const [, local = '', remote = '', , , , , uid, , inode = ''] = row.trim().split(/\s+/)
  return { localPort: portOf(local), remotePort: portOf(remote), uid: Number(uid), inode }
}

/** Of an address such as "0100007F:339A". */
const portOf = (address: string): number => Number.parseInt(address.split(':')[1] ?? '', 16)

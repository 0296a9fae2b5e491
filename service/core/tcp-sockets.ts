import { readFileSync } from 'node:fs'

export interface TcpSocket {
  localPort: number
  /** 0 for a socket that listens. */
  remotePort: number
  /** The user that the socket belongs to. */
  uid: number
  inode: string
}

/** All TCP sockets of this computer, other users' included. Undefined where the system isn't Linux or hides them. */
export function listTcpSockets(): TcpSocket[] | undefined {
  const sockets = readTable('/proc/net/tcp')
  // A computer without IPv6 doesn't have the second table.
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

/** The port in an address such as "0100007F:339A". */
const portOf = (address: string): number => Number.parseInt(address.split(':')[1] ?? '', 16)

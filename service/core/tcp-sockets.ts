import { readFileSync } from 'node:fs'

export interface TcpSocket {
  localPort: number
  /** 0 while it listens. */
  remotePort: number
  /** Whose it is. */
  uid: number
  inode: string
}

/** All of this computer's, those of other users included. Only Linux tells; elsewhere there are none. */
export const listTcpSockets = (): TcpSocket[] =>
  ['/proc/net/tcp', '/proc/net/tcp6'].flatMap(table => readTable(table).slice(1).map(readRow))

function readTable(path: string): string[] {
  try {
    return readFileSync(path, 'utf8').trim().split('\n')
  } catch {
    return []
  }
}

function readRow(row: string): TcpSocket {
  const [, local = '', remote = '', , , , , uid, , inode = ''] = row.trim().split(/\s+/)
  return { localPort: portOf(local), remotePort: portOf(remote), uid: Number(uid), inode }
}

/** Of an address such as "0100007F:339A". */
const portOf = (address: string): number => Number.parseInt(address.split(':')[1] ?? '', 16)

import { spawnSync } from 'node:child_process'
import koffi from 'koffi'

const CLONE_NEWNET = 0x40000000
const AF_INET = 2
const SOCK_DGRAM = 2
const SIOCSIFFLAGS = 0x8914
const IFF_UP = 1

/** Whether this machine lets a process have a network of its own. */
export function canIsolate(): boolean {
  return process.platform === 'linux' && spawnSync('unshare', ['-n', 'true']).status === 0
}

/** Gives this process, and all that it starts, a network of its own, since the application's ports are fixed. */
export function enterOwnNetwork(): void {
  const libc = koffi.load('libc.so.6')
  const unshare = libc.func('int unshare(int)')
  const socket = libc.func('int socket(int, int, int)')
  const ioctl = libc.func('int ioctl(int, unsigned long, void *)')
  if (unshare(CLONE_NEWNET) !== 0) throw new Error('This process may not have a network of its own')
  // A new network begins with its loopback device down. The request holds the device's name and its flags.
  const request = Buffer.alloc(40)
  request.write('lo')
  request.writeInt16LE(IFF_UP, 16)
  if (ioctl(socket(AF_INET, SOCK_DGRAM, 0), SIOCSIFFLAGS, request) !== 0)
    throw new Error('The loopback device of a new network stays down')
}

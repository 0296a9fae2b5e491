import { spawnSync } from 'node:child_process'
import koffi from 'koffi'

const CLONE_NEWNET = 0x40000000

/** Whether this machine lets a process have a network of its own. */
export function canIsolate(): boolean {
  return process.platform === 'linux' && spawnSync('unshare', ['-n', 'ip', 'link', 'show', 'lo']).status === 0
}

/**
 * Moves this process, and what it starts from now on, into a network of its own: the application's
 * ports are fixed there as everywhere. A default route makes the pages believe they are online.
 */
export function enterOwnNetwork(): void {
  const unshare = koffi.load('libc.so.6').func('int unshare(int)') as (flags: number) => number
  if (unshare(CLONE_NEWNET) !== 0) throw new Error('This process may not have a network of its own')
  for (const command of [
    'link set lo up',
    'link add outside type veth peer name beyond',
    'addr add 10.99.0.2/24 dev outside',
    'link set outside up',
    'link set beyond up',
    'route add default via 10.99.0.1',
  ]) {
    const { status, stderr } = spawnSync('ip', command.split(' '))
    if (status !== 0) throw new Error(`ip ${command} failed: ${stderr.toString()}`)
  }
}

import { linkSync, mkdirSync, readdirSync, readFileSync, rmSync, watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isAlive } from './is-alive'

/**
 * The first process to leave its mark in the folder holds the lock. A later process leaves a note with its command
 * line for the holder, and knows at once that it came second, as Electron's synchronous call demands.
 */
export function takeSingleInstanceLock(folder: string, onSecond: (argv: string[]) => void): boolean {
  const lock = join(folder, 'single-instance')
  mkdirSync(lock, { recursive: true })
  if (!leaveMark(lock, markOf(process.pid))) {
    writeFileSync(join(lock, `note-${process.pid}`), JSON.stringify(process.argv))
    return false
  }
  const readNotes = () => {
    for (const name of readdirSync(lock).filter(entry => entry.startsWith('note-'))) {
      try {
        const argv = JSON.parse(readFileSync(join(lock, name), 'utf8')) as string[]
        rmSync(join(lock, name))
        onSecond(argv)
      } catch {
        // The note is half written, and read at the folder's next change, or an earlier call has already taken it.
      }
    }
  }
  watch(lock, readNotes).unref()
  process.on('exit', () => rmSync(lock, { recursive: true, force: true }))
  return true
}

/**
 * Whether this process now holds the lock. The mark of a crashed holder stays; its successor is whichever process first
 * makes the file named "after" that mark.
 */
function leaveMark(lock: string, mark: string): boolean {
  const own = join(lock, `mark-${process.pid}`)
  writeFileSync(own, mark)
  try {
    for (let name = 'holder'; ;) {
      const holder = claim(own, join(lock, name))
      if (holder === mark) return true
      if (holder === markOf(parseInt(holder, 10))) return false
      name = `after ${holder}`
    }
  } finally {
    rmSync(own)
  }
}

/** Puts our mark at `place` if it is free, and returns the mark that stands there. A link never appears half written. */
function claim(own: string, place: string): string {
  try {
    linkSync(own, place)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  return readFileSync(place, 'utf8')
}

/** A process number is used again after a while; together with its start time it names one process. */
function markOf(pid: number): string {
  if (!isAlive(pid)) return 'ended'
  if (process.platform !== 'linux') return `${pid}`
  const status = readFileSync(`/proc/${pid}/stat`, 'utf8')
  return `${pid} ${status.slice(status.lastIndexOf(')')).split(' ')[20]}`
}

import { mkdirSync, readdirSync, readFileSync, rmSync, watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * The first process to write its mark into the folder holds the lock. A later one leaves it a note with its
 * command line and learns at once that it came second, as Electron's synchronous call demands.
 */
export function takeSingleInstanceLock(folder: string, onSecond: (argv: string[]) => void): boolean {
  const lock = join(folder, 'single-instance')
  const holderMark = join(lock, 'holder')
  mkdirSync(lock, { recursive: true })
  const mark = markOf(process.pid)
  try {
    writeFileSync(holderMark, mark, { flag: 'wx' })
  } catch {
    const holder = readFileSync(holderMark, 'utf8')
    if (holder !== mark && holder === markOf(parseInt(holder, 10))) {
      writeFileSync(join(lock, `note-${process.pid}`), JSON.stringify(process.argv))
      return false
    }
    writeFileSync(holderMark, mark)
  }
  const readNotes = () => {
    for (const name of readdirSync(lock).filter(entry => entry.startsWith('note-'))) {
      try {
        const argv = JSON.parse(readFileSync(join(lock, name), 'utf8')) as string[]
        rmSync(join(lock, name))
        onSecond(argv)
      } catch {
        // Half written, or taken by the watcher's previous call: the next change of the folder brings it again.
      }
    }
  }
  watch(lock, readNotes).unref()
  process.on('exit', () => rmSync(lock, { recursive: true, force: true }))
  return true
}

/** A process number is used again after a while; together with its start time it names one process. */
function markOf(pid: number): string {
  try {
    process.kill(pid, 0)
  } catch {
    return 'ended'
  }
  if (process.platform !== 'linux') return `${pid}`
  const status = readFileSync(`/proc/${pid}/stat`, 'utf8')
  return `${pid} ${status.slice(status.lastIndexOf(')')).split(' ')[20]}`
}

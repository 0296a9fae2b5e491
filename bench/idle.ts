import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { withApplication } from './application'

const SETTLE_MS = 10_000
const WATCH_MS = 30_000
const TICKS_PER_SECOND = 100

/** The share of one processor that all the application's processes use while its window is hidden. Linux only. */
export default () => withApplication(idle)

async function idle(application: Application): Promise<void> {
  const { pid = 0 } = application.spawn().process
  await sleep(SETTLE_MS)
  const { windows } = await application.state()
  await application.command('closeWindow', windows[0]?.id ?? 0)
  await sleep(1000)

  const before = processorTime(pid)
  await sleep(WATCH_MS)
  const share = (processorTime(pid) - before) / (WATCH_MS / 1000)
  console.log(`Idle with a hidden window: ${(share * 100).toFixed(2)} % of a processor (limit 1 %)`)
  if (share >= 0.01) process.exitCode = 1
}

/** Seconds of processor time that a process and all below it have used. */
function processorTime(root: number): number {
  const processes = readdirSync('/proc').flatMap(name => {
    if (!/^\d+$/.test(name)) return []
    try {
      const status = readFileSync(`/proc/${name}/stat`, 'utf8')
      const fields = status
        .slice(status.lastIndexOf(')') + 2)
        .split(' ')
        .map(Number)
      return [{ pid: Number(name), parent: fields[1], ticks: (fields[11] ?? 0) + (fields[12] ?? 0) }]
    } catch {
      return [] // ended meanwhile
    }
  })
  const sum = (pid: number): number =>
    processes.filter(({ parent }) => parent === pid).reduce((ticks, child) => ticks + sum(child.pid), 0) +
    (processes.find(entry => entry.pid === pid)?.ticks ?? 0)
  return sum(root) / TICKS_PER_SECOND
}

import { mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildWhenStale } from '../scripts/build'
import { launchApplication } from '../shell/launch'
import { startCloud } from '../standins/cloud/server'

const SETTLE_MS = 10_000
const WATCH_MS = 30_000
const TICKS_PER_SECOND = 100

/** What the application costs while its window is hidden: all of its processes, of one processor. Linux only. */
export default async function idle(): Promise<void> {
  await buildWhenStale()
  const cloud = await startCloud()
  const home = mkdtempSync(join(tmpdir(), 'bench-'))
  const application = launchApplication(
    { ...process.env, HOME: home, XDG_CONFIG_HOME: home, DISPLAY: '' },
    'pipe',
  )
  application.process.stdout?.resume()
  application.process.stderr?.resume()
  await sleep(SETTLE_MS)
  const { windows } = await application.command('state')
  await application.command('closeWindow', windows[0]?.id ?? 0)
  await sleep(1000)

  const before = processorTime(application.process.pid ?? 0)
  await sleep(WATCH_MS)
  const share = (processorTime(application.process.pid ?? 0) - before) / (WATCH_MS / 1000)
  console.log(`Idle with a hidden window: ${(share * 100).toFixed(2)} % of a processor (limit 1 %)`)
  if (share >= 0.01) process.exitCode = 1

  await application.command('quit').catch(() => undefined)
  await sleep(1000)
  await cloud.close()
  rmSync(home, { recursive: true, force: true })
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

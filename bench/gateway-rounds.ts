/*
 * Starts and stops the gateway over and over inside one Electron process, then compares the open
 * resources before and after and counts the gateway processes still alive. Afterwards it feeds
 * numbered lines to the stderr handler and measures how much memory stays in use. Both parts have
 * a warm-up before their baseline, so that what is set up only once doesn't count as a leak. The
 * network and the environment have to be in place before the service's modules are imported.
 */
import './our-shell'
import { rmSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { canIsolate, enterOwnNetwork } from '../e2e/network-namespace'
import { buildWhenStale, runtimeStandIns } from '../scripts/build'
import { makeHome } from '../scripts/make-home'
import { isAlive } from '../shell/is-alive'
import { memoryInUse } from './figures'
import { reportBytes } from './report'

const ROUNDS = 100
const LINES = 1_000_000
const GROWTH_LIMIT_BYTES = 20 * 1024 * 1024

/** What a hundred starts and stops of the gateway, and a million different lines on its stderr, leave behind. */
export default async function gatewayRounds(): Promise<void> {
  await buildWhenStale()
  if (!canIsolate()) throw new Error('The gateway’s port is fixed: this needs a network of its own')
  enterOwnNetwork()
  // These go into `process.env` before the imports below, so that a module which reads its
  // environment while loading finds the temporary home.
  const { HOME: home } = Object.assign(process.env, runtimeStandIns, makeHome())
  const { app } = await import('electron')
  const { GatewayManager } = await import('../service/gateway/manager')
  const { GatewayStderr } = await import('../service/gateway/launch/gateway-stderr')
  await app.whenReady()
  // Nothing is logged, since the time for that isn't the gateway's.
  const print = console.log
  console.log = console.error = () => {}

  const manager = new GatewayManager([])
  const pids = new Set<number>()
  // A set, because several status events may carry the same pid; those without one are skipped.
  manager.on('status', ({ pid }) => pid && pids.add(pid))
  const round = async () => {
    await manager.start()
    await manager.stop()
  }
  // This round isn't timed, but its process is among the pids checked at the end.
  await round()
  const before = await left()
  const begun = performance.now()
  for (let count = 0; count < ROUNDS; count++) await round()
  const perRound = (performance.now() - begun) / ROUNDS
  const after = await left()
  // `left` has waited half a second by now, which gives the last process time to disappear.
  const alive = [...pids].filter(isAlive).length
  console.log = print
  console.log(`${ROUNDS} rounds of ${perRound.toFixed(0)} ms; ${alive} of ${pids.size} processes are left`)
  console.log(`Open before: ${before}; after: ${after}`)
  if (alive > 0 || after !== before) process.exitCode = 1

  console.log = () => {}
  const stderr = new GatewayStderr()
  const complain = async (from: number, to: number) => {
    for (let line = from; line < to; line++) {
      stderr.write(Buffer.from(`${line}: the request took ${line} ms\n`))
      // Writing never waits by itself, so every 1000 lines the event loop gets a turn for timers
      // and other pending work.
      if (line % 1000 === 0) await new Promise(resolve => setImmediate(resolve))
    }
  }
  // The first 100,000 lines fill whatever has a fixed size; growth is measured over the other
  // 900,000.
  await complain(0, LINES / 10)
  const memory = memoryInUse()
  await complain(LINES / 10, LINES)
  console.log = print
  reportBytes(`growth under ${LINES} different lines on stderr`, memoryInUse() - memory, GROWTH_LIMIT_BYTES)
  rmSync(home, { recursive: true, force: true })
}

/** Timers, sockets, pipes and processes that are still open after a moment. */
async function left(): Promise<string> {
  await sleep(500)
  const names = process.getActiveResourcesInfo().sort()
  // Two pipes and one timer become "2 PipeWrap, 1 Timeout". Sorting the names first makes equal
  // sets give equal strings, which the caller compares.
  return [...new Set(names)].map(name => `${names.filter(one => one === name).length} ${name}`).join(', ')
}

import { expect, test } from 'vitest'
import { GatewayStartingError } from '../connection/gateway-socket'
import type { GatewayProcess } from './gateway-process'
import { runGatewayStartupSequence, type StartSteps } from './start-sequence'

/** Runs a start whose attempts end as given, and returns the steps that were taken. */
async function start(
  ...attempts: { stderr?: string; error?: string; crash?: boolean; refusals?: number }[]
): Promise<string[]> {
  const done: string[] = []
  let error: string | undefined
  let refusals = 0
  const steps: StartSteps = {
    port: 1,
    findExisting: async () => false,
    launch: async () => {
      done.push('launch')
      const attempt = attempts.shift()
      error = attempt?.error
      refusals = attempt?.refusals ?? 0
      return {
        started: Promise.resolve(),
        stderr: { recentLines: attempt?.stderr ? [attempt.stderr] : [] },
        ...(attempt?.crash && { exit: { code: null } }),
      } as GatewayProcess
    },
    isReady: async () => true,
    connect: async () => {
      if (refusals-- > 0) throw new GatewayStartingError()
      if (error) throw new Error(error)
      done.push('connected')
    },
    repairConfig: async () => done.push('repair') > 0,
    onRepaired: () => {},
  }
  await runGatewayStartupSequence(steps, undefined, new AbortController().signal, async () => {}).catch(
    failure => done.push(String(failure)),
  )
  return done
}

const invalid = { stderr: '- <root>: Unrecognized key: "a"', crash: true }
const exited = 'Error: Gateway process exited before becoming ready (code=null)'
test.each<[string, Parameters<typeof start>, string[]]>([
  ['a sound one', [], ['launch', 'connected']],
  ['a gateway that greets before it lets us in', [{ refusals: 9 }], ['launch', 'connected']],
  ['a crash, also by a signal', [{ crash: true }], ['launch', 'launch', 'connected']],
  ['a crash each time', Array(4).fill({ crash: true }), ['launch', 'launch', 'launch', exited]],
  ['a broken configuration', [invalid], ['launch', 'repair', 'launch', 'connected']],
  [
    'files of an earlier runtime',
    [{ stderr: 'requires migration; run openclaw doctor --fix.', crash: true }],
    ['launch', 'repair', 'launch', 'connected'],
  ],
  [
    'a broken configuration that stays so',
    [invalid, invalid, invalid, invalid],
    ['launch', 'repair', 'launch', 'launch', exited],
  ],
  [
    'a missing module',
    [{ stderr: 'Error: Cannot find module x', crash: true }],
    ['launch', 'Error: Gateway startup failed: Error: Cannot find module x'],
  ],
])('a start with %s', async (_, attempts, steps) => expect(await start(...attempts)).toEqual(steps))

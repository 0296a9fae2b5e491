import { expect, test } from 'vitest'
import { GatewayStartingError } from '../connection/gateway-socket'
import type { GatewayProcess } from './gateway-process'
import { runGatewayStartupSequence, type StartSteps } from './start-sequence'

/** Runs a start whose attempts end as given, and returns the steps that were taken. */
async function start(
  ...attempts: { stderr?: string; error?: string; exitCode?: number | null; refusals?: number }[]
): Promise<string[]> {
  const done: string[] = []
  let error: string | undefined
  let refusals = 0
  let isAlive = true
  const steps: StartSteps = {
    port: 1,
    findExisting: async () => false,
    launch: async () => {
      done.push('launch')
      const attempt = attempts.shift()
      error = attempt?.error
      refusals = attempt?.refusals ?? 0
      isAlive = attempt?.exitCode === undefined
      return {
        started: Promise.resolve(),
        stderr: { recentLines: attempt?.stderr ? [attempt.stderr] : [] },
        ...(!isAlive && { exit: { code: attempt?.exitCode } }),
      } as GatewayProcess
    },
    isReady: async () => isAlive,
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

const invalid = { stderr: '- <root>: Unrecognized key: "a"', exitCode: null }
const exited = 'Error: Gateway process exited before becoming ready (code=null)'
test.each<[string, Parameters<typeof start>, string[]]>([
  ['a sound one', [], ['launch', 'connected']],
  ['a gateway that greets before it lets us in', [{ refusals: 9 }], ['launch', 'connected']],
  ['a crash, also by a signal', [{ exitCode: null }], ['launch', 'launch', 'connected']],
  ['a crash each time', Array(4).fill({ exitCode: null }), ['launch', 'launch', 'launch', exited]],
  [
    'a broken configuration, which an earlier runtime tells in words alone',
    [invalid],
    ['launch', 'repair', 'launch', 'connected'],
  ],
  [
    'files that the doctor has to mend first',
    [{ exitCode: 78 }],
    ['launch', 'repair', 'launch', 'connected'],
  ],
  [
    'a broken configuration that stays so',
    [invalid, invalid, invalid, invalid],
    ['launch', 'repair', 'launch', 'launch', exited],
  ],
  [
    'a missing module',
    [{ stderr: 'Error: Cannot find module x', exitCode: null }],
    ['launch', 'Error: Gateway startup failed: Error: Cannot find module x'],
  ],
])('a start with %s', async (_, attempts, steps) => expect(await start(...attempts)).toEqual(steps))

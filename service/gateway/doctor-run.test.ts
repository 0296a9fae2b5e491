import { expect, test } from 'vitest'
import type { GatewayStatus } from '#contract/gateway-status'
import { runOpenClawDoctor } from './doctor-run'

const output = { stdout: 'Config ok', stderr: '' }

/** A gateway in this state, and what becomes of it. */
function gatewayIn(state: GatewayStatus['state']) {
  const steps: string[] = []
  return {
    steps,
    getStatus: () => ({ state, port: 1 }),
    stop: async () => void steps.push('stop'),
    start: async () => void steps.push('start'),
  }
}

test.each([
  [
    { code: 0, timedOut: false },
    { success: true, exitCode: 0 },
  ],
  [
    { code: 1, timedOut: false },
    { success: false, exitCode: 1 },
  ],
  [
    { code: null, timedOut: true },
    { success: false, exitCode: null, timedOut: true, error: 'Timed out after 60000ms' },
  ],
])('a doctor that ends with %o is reported as %o', async (end, report) => {
  expect(
    await runOpenClawDoctor('diagnose', gatewayIn('running'), async () => ({ ...output, ...end })),
  ).toEqual({
    ...{ mode: 'diagnose', command: 'openclaw doctor', ...output },
    ...{ cwd: expect.any(String), durationMs: expect.any(Number) },
    ...report,
  })
})

test('a doctor that can’t be started is a result as well', async () => {
  const missing = () => Promise.reject(new Error('OpenClaw entry script not found at /x'))
  expect(await runOpenClawDoctor('fix', gatewayIn('stopped'), missing)).toMatchObject({
    success: false,
    command: 'openclaw doctor --fix --yes --non-interactive',
    error: 'OpenClaw entry script not found at /x',
  })
})

test.each([
  ['fix', 'running', ['stop', 'doctor', 'start']],
  ['fix', 'error', ['stop', 'doctor', 'start']],
  ['fix', 'stopped', ['doctor']],
  ['diagnose', 'running', ['doctor']],
] as const)('a doctor that is to %s beside a gateway that is %s: %o', async (mode, state, steps) => {
  const gateway = gatewayIn(state)
  await runOpenClawDoctor(mode, gateway, async () => {
    gateway.steps.push('doctor')
    return { ...output, code: 0, timedOut: false }
  })
  expect(gateway.steps).toEqual(steps)
})

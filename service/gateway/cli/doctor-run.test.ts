import { expect, test } from 'vitest'
import { runOpenClawDoctor } from './doctor-run'

const output = { stdout: 'Config ok', stderr: '' }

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
  expect(await runOpenClawDoctor('diagnose', async () => ({ ...output, ...end }))).toEqual({
    ...{ mode: 'diagnose', command: 'openclaw doctor', ...output },
    ...{ cwd: expect.any(String), durationMs: expect.any(Number) },
    ...report,
  })
})

test('a doctor that can’t be started is a result as well', async () => {
  const missing = () => Promise.reject(new Error('OpenClaw entry script not found at /x'))
  expect(await runOpenClawDoctor('fix', missing)).toMatchObject({
    success: false,
    command: 'openclaw doctor --fix --yes --non-interactive',
    error: 'OpenClaw entry script not found at /x',
  })
})

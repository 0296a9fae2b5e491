import { defineConfig } from '@playwright/test'
import { canIsolate } from './network-namespace'

/** Real agent runtimes need several times as long as their stand-ins. */
const patience = process.env['KELVANE_RUNTIMES'] ? 3 : 1

export default defineConfig({
  testDir: '.',
  testMatch: '*.test.ts',
  globalSetup: './global-setup.ts',
  outputDir: '../test-results',
  // Much longer than any test takes, for machines that do other work too.
  timeout: patience * 180_000,
  expect: { timeout: patience * 30_000 },
  fullyParallel: true,
  // Without namespaces of their own, two applications would fight for the same ports.
  workers: canIsolate() ? 4 : 1,
  forbidOnly: Boolean(process.env['CI']),
  // Real windows and sound can fail on a busy machine. A test that succeeds at the second try is reported as flaky.
  retries: 1,
  reporter: [['list']],
})

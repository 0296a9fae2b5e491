import { defineConfig } from '@playwright/test'
import { canIsolate } from './network-namespace'

export default defineConfig({
  testDir: '.',
  testMatch: '*.test.ts',
  globalSetup: './global-setup.ts',
  outputDir: '../test-results',
  timeout: 60_000,
  expect: { timeout: 10_000 },
  fullyParallel: true,
  // Without namespaces of their own, two applications would fight for the same ports.
  workers: canIsolate() ? 4 : 1,
  forbidOnly: Boolean(process.env['CI']),
  reporter: [['list']],
})

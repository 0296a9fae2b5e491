import react from '@vitejs/plugin-react'
import { rmSync } from 'node:fs'
import { resolve } from 'node:path'
import { defineConfig } from 'vitest/config'
import { buildSettings } from './contract/build-settings-table.ts'
import { makeHome } from './scripts/make-home.ts'
import { OPENAI_CLIENT_ID } from './standins/providers/client-id.ts'

const root = import.meta.dirname
const folders = makeHome()
process.once('exit', () => rmSync(folders.HOME, { recursive: true, force: true }))

export default defineConfig({
  plugins: [react()],
  define: buildSettings({ KELVANE_OPENAI_CLIENT_ID: OPENAI_CLIENT_ID }),
  resolve: { alias: { electron: resolve(root, 'shell/electron.ts') } },
  test: {
    include: ['**/*.test.{ts,tsx}'],
    exclude: ['**/node_modules/**', 'dist*/**', 'e2e/**'],
    setupFiles: resolve(root, 'shell/stand-in-names.ts'),
    env: {
      // What a test writes without a folder of its own must not reach the developer's.
      ...folders,
      // The programs that tests start print plain text, also where the user wants colours.
      FORCE_COLOR: '0',
    },
    // Much longer than anything takes, for machines that do other work too.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    expect: { poll: { timeout: 10_000 } },
    // What a passing test prints is nobody's concern.
    silent: 'passed-only',
  },
})

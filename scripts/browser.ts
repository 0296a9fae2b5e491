import { spawn, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { findChromium } from '../shell/find-chromium'
import { PATIENCE_MS } from './electron'
import { endOf, endWithScript } from './programs'

const INSTALLERS: [program: string, commands: string[][]][] = [
  [
    'apt-get',
    [
      ['apt-get', 'update', '-qq'],
      ['apt-get', 'install', '-y', '-qq', 'chromium'],
    ],
  ],
  ['dnf', [['dnf', 'install', '-y', '-q', 'chromium']]],
  ['apk', [['apk', 'add', '--quiet', 'chromium']]],
]

/** Makes sure that there is a Chromium. For root the system's package manager installs it; others get Playwright's. */
export async function ensureChromium(): Promise<void> {
  if (findChromium()) return
  const installer = INSTALLERS.find(([program]) => spawnSync(program, ['--version']).status === 0)
  if (installer && process.getuid?.() === 0) {
    console.log('Installing Chromium …')
    // It isn't ended with this script: that would leave the system's packages half installed.
    for (const [program = '', ...args] of installer[1])
      await endOf(spawn(program, args, { stdio: ['ignore', 'ignore', 'inherit'] }))
    if (findChromium()) return
  }
  if (await fetchChromium()) return
  console.error(
    'Kelvane needs a browser for its windows: install Chromium or Chrome, or name one in KELVANE_CHROMIUM.',
  )
  process.exit(1)
}

/** Has Playwright download the browser that it tests with, and returns whether it is there. */
async function fetchChromium(): Promise<boolean> {
  process.env['PLAYWRIGHT_BROWSERS_PATH'] ??= resolve('node_modules/.cache/browsers')
  const { chromium } = await import('@playwright/test')
  const program = chromium.executablePath()
  if (!existsSync(program)) {
    console.log('Fetching Chromium …')
    const env = { ...process.env, PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT: `${PATIENCE_MS}` }
    const args = ['node_modules/@playwright/test/cli.js', 'install', '--no-shell', 'chromium']
    const installer = spawn(process.execPath, args, { stdio: ['ignore', 'inherit', 'pipe'], env })
    endWithScript(installer)
    let trouble = ''
    installer.stderr.on('data', (words: Buffer) => {
      trouble ||= words.toString().split('\n', 1)[0] ?? ''
      if (trouble.includes('timed out')) installer.kill() // it would try four more times
    })
    await endOf(installer)
    if (!existsSync(program)) {
      console.error(trouble)
      return false
    }
  }
  process.env['KELVANE_CHROMIUM'] = program
  return true
}

import { spawnSync } from 'node:child_process'
import { findChromium } from '../shell/find-chromium'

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

/** Makes sure that Chromium is installed. As root, the system's package manager installs it. */
export function ensureChromium(): void {
  if (findChromium()) return
  const installer = INSTALLERS.find(([program]) => spawnSync(program, ['--version']).status === 0)
  if (installer && process.getuid?.() === 0) {
    console.log('Installing Chromium …')
    for (const [program = '', ...args] of installer[1])
      spawnSync(program, args, { stdio: ['ignore', 'ignore', 'inherit'] })
    if (findChromium()) return
  }
  console.error(
    'Kelvane needs a browser for its windows: install Chromium or Chrome, or name one in KELVANE_CHROMIUM.',
  )
  process.exit(1)
}

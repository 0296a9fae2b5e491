import { execFileSync } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { cpSync, existsSync, mkdirSync, readFileSync, readlinkSync, renameSync, rmSync } from 'node:fs'
import { symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { linkCli } from './cli-link'
import { useTestFolder } from '../../core/test-folder'

const home = useTestFolder()
let link: string
beforeEach(({ skip }) => {
  skip(process.platform === 'win32', 'The programs are shell scripts')
  vi.stubEnv('HOME', home.at())
  link = home.at('.local', 'bin', 'openclaw')
})

/** Lays out an installed application, with this Node as its engine, and returns the path of its launcher. */
function installApplication(name: string): string {
  const resources = home.at(name, 'resources')
  mkdirSync(join(resources, 'openclaw'), { recursive: true })
  cpSync('resources/cli', join(resources, 'cli'), { recursive: true })
  symlinkSync(process.execPath, home.at(name, 'kelvane'))
  writeFileSync(
    join(resources, 'openclaw', 'openclaw.mjs'),
    `console.log(${JSON.stringify(name)}, ...process.argv.slice(2), process.env.OPENCLAW_EMBEDDED_IN)`,
  )
  return join(resources, 'cli', 'openclaw')
}
const call = (...args: string[]) => execFileSync(link, args, { encoding: 'utf8' }).trim()

test('the tool works through its link, and again after the application has moved or another copy runs', async () => {
  await expect(linkCli(link, home.at('none'))).rejects.toThrow('CLI wrapper not found')
  expect(await linkCli(link, installApplication('old'))).toBe(true)
  expect(call('agent', 'a "b" $c')).toBe('old agent a "b" $c Kelvane')

  expect(await linkCli(link, installApplication('new'))).toBe(false)
  expect(call()).toBe('new Kelvane')

  renameSync(home.at('new'), home.at('moved'))
  expect(await linkCli(link, home.at('moved/resources/cli/openclaw'))).toBe(true)
  expect(call('--version')).toBe('new --version Kelvane')
})

test.each([
  ['an AppImage', 'mount-', true],
  ['an application that macOS copies', 'AppTranslocation/', undefined],
])(
  '%s lies elsewhere at each start, and links its tool without telling that it is new',
  async (_, place, isAppImage) => {
    const application = new EventEmitter()
    const start = (count: number) => linkCli(link, installApplication(place + count), isAppImage, application)
    /** Another user of the computer puts a program where the launcher was. */
    const takePlace = (count: number) => {
      rmSync(home.at(place + count), { recursive: true })
      home.write(`${place}${count}/resources/cli/openclaw`, 'theirs')
    }
    expect(await start(1)).toBe(true)
    expect(call()).toBe(`${place}1 Kelvane`)
    application.emit('exit')
    takePlace(1)
    expect(existsSync(link)).toBe(false)

    expect(await start(2)).toBe(false)
    takePlace(2) // after a crash
    expect(await start(3)).toBe(false)
    expect(call()).toBe(`${place}3 Kelvane`)
  },
)

test('a link that an earlier version has left is taken back from another user’s program', async () => {
  const mount = '.mount_KelvanaB3dE5'
  home.write(`${mount}/resources/cli/openclaw`, 'theirs')
  mkdirSync(home.at('.local/bin'), { recursive: true })
  symlinkSync(home.at(mount, 'resources/cli/openclaw'), link)
  expect(await linkCli(link, installApplication('updated'))).toBe(false)
  expect(call()).toBe('updated Kelvane')
})

test('a tool that the user has installed stays, be it a program or a link to one', async () => {
  const launcher = installApplication('ours')
  const own = home.at('own.sh')
  writeFileSync(own, '#!/bin/sh\necho theirs')
  mkdirSync(home.at('.local/bin'), { recursive: true })
  symlinkSync(own, link)
  expect(await linkCli(link, launcher)).toBe(false)
  expect(readlinkSync(link)).toBe(own)

  rmSync(link)
  writeFileSync(link, 'theirs')
  expect(await linkCli(link, launcher)).toBe(false)
  expect(readFileSync(link, 'utf8')).toBe('theirs')
})

import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readFileSync, readlinkSync, renameSync, rmSync } from 'node:fs'
import { symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { linkCli } from './cli-link'

let home: string
let link: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'cli link-'))
  link = join(home, '.local', 'bin', 'openclaw')
})
afterEach(() => rmSync(home, { recursive: true }))

/** An installed application, with this Node as its engine. Answers its launcher. */
function installApplication(name: string): string {
  const resources = join(home, name, 'resources')
  mkdirSync(join(resources, 'openclaw'), { recursive: true })
  cpSync('resources/cli', join(resources, 'cli'), { recursive: true })
  symlinkSync(process.execPath, join(home, name, 'kelvane'))
  writeFileSync(
    join(resources, 'openclaw', 'openclaw.mjs'),
    `console.log(${JSON.stringify(name)}, ...process.argv.slice(2), process.env.OPENCLAW_EMBEDDED_IN)`,
  )
  return join(resources, 'cli', 'openclaw')
}
const call = (...args: string[]) => execFileSync(link, args, { encoding: 'utf8' }).trim()

test('the tool works through its link, and again after the application has moved or another copy runs', async () => {
  await expect(linkCli(link, join(home, 'none'))).rejects.toThrow('CLI wrapper not found')
  expect(await linkCli(link, installApplication('old'))).toBe(true)
  expect(call('agent', 'a "b" $c')).toBe('old agent a "b" $c Kelvane')

  expect(await linkCli(link, installApplication('new'))).toBe(false)
  expect(call()).toBe('new Kelvane')

  renameSync(join(home, 'new'), join(home, 'moved'))
  expect(await linkCli(link, join(home, 'moved/resources/cli/openclaw'))).toBe(true)
  expect(call('--version')).toBe('new --version Kelvane')
})

test('the user’s own tool stays, be it a program or a link to one', async () => {
  const launcher = installApplication('ours')
  const own = join(home, 'own.sh')
  writeFileSync(own, '#!/bin/sh\necho theirs')
  mkdirSync(join(home, '.local/bin'), { recursive: true })
  symlinkSync(own, link)
  expect(await linkCli(link, launcher)).toBe(false)
  expect(readlinkSync(link)).toBe(own)

  rmSync(link)
  writeFileSync(link, 'theirs')
  expect(await linkCli(link, launcher)).toBe(false)
  expect(readFileSync(link, 'utf8')).toBe('theirs')
})

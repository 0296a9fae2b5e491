import { spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildStandIns } from './packages'

// Outside this project's folder: the stand-ins must run without its packages.
const folder = mkdtempSync(join(tmpdir(), 'standins-'))
beforeAll(() => buildStandIns(folder))
afterAll(() => rmSync(folder, { recursive: true }))

function run(program: string, ...args: string[]) {
  const env = { HOME: folder, PATH: [join(folder, 'programs'), process.env['PATH']].join(delimiter) }
  const { status, stdout } = spawnSync(program, args, { cwd: folder, env, encoding: 'utf8' })
  return { status, output: stdout.trim() }
}

test('the agent runtime is a package that runs in plain Node', () => {
  const entry = join(folder, 'node_modules', 'openclaw', 'openclaw.mjs')
  expect(run('node', entry, '--version')).toEqual({ status: 0, output: '0.1.0' })
  expect(run('node', entry, 'fly')).toEqual({ status: 1, output: '' })
})

test('uv finds a Python only after it has installed one', () => {
  expect(run('uv', 'python', 'find', '3.12').status).toBe(2)
  expect(run('uv', 'python', 'install', '3.12').status).toBe(0)
  const { status, output } = run('uv', 'python', 'find', '3.12')
  expect(status).toBe(0)
  expect(output).toContain(join(folder, '.local'))
})

test('npm installs the few packages it knows, and nothing when one of them is unknown', () => {
  const installed = () => existsSync(join(folder, 'node_modules', 'nodemailer'))
  expect(run('npm', 'install', '--', 'nodemailer', 'left-pad').status).toBe(1)
  expect(installed()).toBe(false)
  expect(run('npm', 'install', '--', 'nodemailer', 'dotenv').status).toBe(0)
  expect(installed()).toBe(true)
})

/*
 * Checks the search for uv and the installation of Python through it. A fake runner stands in for
 * uv and remembers whether an installation has succeeded, so looking, installing and looking again
 * can be followed without a download. The last test uses real files in a temporary folder, which
 * it fills step by step, so the order of its lines matters.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import type { CommandRunner } from '../../core/run-command'
import { isPythonReady, resolveManagedPythonPath, setupManagedPython } from './managed-python'
import { findUv } from './uv'

/** Finds a Python once one has been installed; each installation takes a moment. */
function createUv(installs: { code: number | null; stderr?: string; timedOut?: boolean }) {
  let installed = false
  return vi.fn<CommandRunner>(async (_program, [, command]) => {
    await Promise.resolve()
    const answer = { stdout: '', stderr: '', timedOut: false }
    if (command === 'find')
      return { ...answer, code: installed ? 0 : 2, stdout: installed ? '/uv/python\n' : '' }
    // A failed installation leaves Python missing, so a later find still answers with code 2.
    installed = installs.code === 0
    return { ...answer, ...installs }
  })
}
/**
 * The arguments are "python", the command and the version, so the command stands at index 1.
 */
const installsOf = (uv: ReturnType<typeof createUv>) =>
  uv.mock.calls.filter(([, args]) => args[1] === 'install').length

test('Python is installed once, however many wait for it, and then found', async () => {
  const uv = createUv({ code: 0 })
  expect(await isPythonReady(uv)).toBe(false)
  // The first caller looks for Python before it installs, the second installs at once; both have
  // to end up with the same installation.
  const [path] = await Promise.all([resolveManagedPythonPath(uv), setupManagedPython(uv)])
  expect(path).toBe('/uv/python')
  expect(installsOf(uv)).toBe(1)
  expect(await resolveManagedPythonPath(uv)).toBe('/uv/python')
  expect(installsOf(uv)).toBe(1)
})

test.each([
  [{ code: 2, stderr: 'disk full\n' }, /failed with code 2 \[default\]\n[^]*output: disk full$/],
  [{ code: null, timedOut: true }, /gave up after 600000ms [^]*\(no output captured\)$/],
])('an installation that ends with %o fails with the reason', async (end, message) => {
  // The label "default" and the full 600000 ms belong to an installation without a mirror; with
  // one, each attempt gets half the time.
  await expect(resolveManagedPythonPath(createUv(end))).rejects.toThrow(message)
})

test('without uv nothing is ready, and an installation raises', async () => {
  // A program that can't be started rejects the call, whereas one that fails resolves with its
  // code.
  const missing: CommandRunner = () => Promise.reject(new Error('spawn uv ENOENT'))
  expect(await isPythonReady(missing)).toBe(false)
  await expect(setupManagedPython(missing)).rejects.toThrow('Python installation spawn error [default]')
})

const folder = mkdtempSync(join(tmpdir(), 'uv-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('an installed application prefers its own uv, a source tree the one on the PATH', () => {
  const [bundled, own] = [join(folder, 'bundled'), join(folder, 'bin', 'uv')]
  // The first folder doesn't exist, so the search has to go on to the second.
  const env = { PATH: `${join(folder, 'nowhere')}:${join(folder, 'bin')}` }
  expect(findUv(true, bundled, env)).toBeUndefined()
  writeFileSync(bundled, '')
  expect(findUv(false, bundled, env)).toEqual({ bin: bundled, source: 'bundled-fallback' })
  mkdirSync(join(folder, 'bin'))
  // Written without the right to execute, so the bundled uv is still chosen until chmod grants it.
  writeFileSync(own, '')
  expect(findUv(false, bundled, env)?.bin).toBe(bundled) // not a program yet
  chmodSync(own, 0o755)
  expect(findUv(false, bundled, env)).toEqual({ bin: own, source: 'path' })
  expect(findUv(true, bundled, env)).toEqual({ bin: bundled, source: 'bundled' })
})

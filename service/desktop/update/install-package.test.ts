import { spawn } from 'node:child_process'
import { chmodSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installPackage } from './install-package'
import { useTestFolder } from '../../core/test-folder'

const folder = useTestFolder()
const { at } = folder
const read = (...names: string[]) => (existsSync(at(...names)) ? readFileSync(at(...names), 'utf8') : '')

beforeEach(({ skip }) => {
  skip(process.platform === 'win32', 'The programs are shell scripts')
  for (const name of ['bin', 'tmp', 'Applications']) mkdirSync(at(name))
  vi.stubEnv('PATH', `${at('bin')}:${process.env['PATH']}`)
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

function program(path: string, script: string): string {
  writeFileSync(path, `#!/bin/sh\n${script}\n`)
  chmodSync(path, 0o755)
  return path
}

/** Takes the place of a program of the system: notes how it is called, then does what `script` says. */
const recorder = (name: string, script = '') =>
  program(at('bin', name), `echo "${name} $*" >> '${at('calls')}'\n${script}`)
const calls = () => read('calls').replaceAll(folder.at(), '').trim().split('\n').filter(Boolean)

/** A computer where the application runs as a process that only sleeps. */
function computer(platform: NodeJS.Platform, installed: { appImage?: string } = {}) {
  const application = spawn('sleep', ['60'])
  const opened: string[] = []
  return {
    platform,
    appImage: installed.appImage,
    executable: program(at('kelvane'), `kill -0 ${application.pid} || echo "restarted" > '${at('mark')}'`),
    temporaryFolder: at('tmp'),
    applications: at('Applications'),
    opened,
    openFile: async (path: string) => (opened.push(path), ''),
    pid: application.pid ?? 0,
    quit: vi.fn<() => void>(() => void application.kill()),
    [Symbol.dispose]: () => void application.kill(),
  }
}

test('a package that the system installs: the new version starts once the old one has ended', async () => {
  recorder('pkexec')
  using linux = computer('linux')
  await installPackage(at("Kelvane 1.3 $(id) 'β'.deb"), linux)
  expect(calls()).toEqual(["pkexec dpkg -i /Kelvane 1.3 $(id) 'β'.deb"])
  await vi.waitFor(() => expect(read('mark')).toBe('restarted\n'))
})

test.each([
  ['a password that nobody gives', 'exit 126', /pkexec ended with code 126/],
  ['a tool that complains', 'echo broken >&2; exit 1', /code 1: broken/],
])('%s leaves everything running', async (_what, script, complaint) => {
  recorder('pkexec', script)
  using linux = computer('linux')
  await expect(installPackage(at('Kelvane.rpm'), linux)).rejects.toThrow(complaint)
  expect(linux.quit).not.toHaveBeenCalled()
})

test('an AppImage takes the place of the one that runs, and starts', async () => {
  writeFileSync(at('tmp', 'new.AppImage'), `#!/bin/sh\necho new > '${at('mark')}'\n`)
  writeFileSync(at('Kelvane.AppImage'), 'old')
  using linux = computer('linux', { appImage: at('Kelvane.AppImage') })
  await installPackage(at('tmp', 'new.AppImage'), linux)
  await vi.waitFor(() => expect(read('mark')).toBe('new\n'))
  expect(read('Kelvane.AppImage')).toBe(read('tmp', 'new.AppImage'))
})

test('an AppImage that can’t be copied leaves the installed one, and nothing else', async () => {
  writeFileSync(at('Kelvane.AppImage'), 'old')
  using linux = computer('linux', { appImage: at('Kelvane.AppImage') })
  await expect(installPackage(at('tmp', 'gone.AppImage'), linux)).rejects.toThrow('ENOENT')
  expect(linux.quit).not.toHaveBeenCalled()
  expect(read('Kelvane.AppImage')).toBe('old')
  expect(readdirSync(folder.at()).filter(name => name.startsWith('Kelvane'))).toEqual(['Kelvane.AppImage'])
})

/** The programs of macOS, as far as an installation needs them. */
function macTools({ ditto = 'cp -R "$1" "$2"' } = {}): void {
  const bundle = (target: string) =>
    `mkdir -p "${target}/Kelvane.app" && echo new > "${target}/Kelvane.app/version"`
  recorder('unzip', bundle('$5'))
  recorder('hdiutil', `[ "$1" = detach ] || { ${bundle('$6')}; }`)
  recorder('ditto', ditto)
  for (const name of ['chflags', 'xattr', 'open']) recorder(name)
  mkdirSync(at('Applications', 'Kelvane.app'))
  writeFileSync(at('Applications', 'Kelvane.app', 'version'), 'old\n')
}
const programs = () => calls().map(call => call.split(' ')[0])

test.each([
  ['Kelvane.zip', ['unzip', 'ditto', 'xattr', 'chflags', 'open']],
  ['Kelvane.dmg', ['hdiutil', 'ditto', 'xattr', 'chflags', 'hdiutil', 'open']],
])('the bundle in %s takes the installed one’s place', async (file, expected) => {
  macTools()
  using mac = computer('darwin')
  await installPackage(at(file), mac)
  expect(read('Applications', 'Kelvane.app', 'version')).toBe('new\n')
  await vi.waitFor(() => expect(programs()).toEqual(expected))
  expect(calls().at(-1)).toBe('open -n /Applications/Kelvane.app --args --relaunch')
  expect([readdirSync(at('Applications')), readdirSync(at('tmp'))]).toEqual([['Kelvane.app'], []])
})

test('a bundle that is copied only by half never touches the installed one', async () => {
  macTools({
    ditto: `mkdir "$2"; cat '${at('Applications', 'Kelvane.app', 'version')}' > '${at('mark')}'; exit 1`,
  })
  using mac = computer('darwin')
  await expect(installPackage(at('Kelvane.zip'), mac)).rejects.toThrow('ditto')
  expect(mac.quit).not.toHaveBeenCalled()
  expect([read('mark'), read('Applications', 'Kelvane.app', 'version')]).toEqual(['old\n', 'old\n'])
  expect(readdirSync(at('Applications'))).toEqual(['Kelvane.app'])
})

test('where rights are missing, the system’s own installer takes over', async () => {
  recorder('installer', 'exit 1')
  using mac = computer('darwin')
  await installPackage(at('Kelvane.pkg'), mac)
  expect(mac.opened).toEqual([at('Kelvane.pkg')])
  expect(mac.quit).not.toHaveBeenCalled()
})

test.each([
  ['starts its installer after the application’s end', 'echo "ready pid=7" > "$marker"', true],
  ['opens the installer when nobody would start it', 'exit 1', false],
])('Windows %s', async (_what, script, quits) => {
  // The last argument names the script, which names its marker.
  const interpreter = recorder(
    'cmd.exe',
    `script=$(echo "$4" | sed 's/.*-File "\\(.*\\)"/\\1/'); marker=$(echo "$script" | sed 's/ps1$/flag/')\n${script}`,
  )
  vi.stubEnv('ComSpec', interpreter)
  using windows = computer('win32')
  await installPackage(at('Kelvane.exe'), windows)
  expect(windows.quit).toHaveBeenCalledTimes(quits ? 1 : 0)
  expect(windows.opened).toEqual(quits ? [] : [at('Kelvane.exe')])
})

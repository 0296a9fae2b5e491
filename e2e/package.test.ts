import { extractAll } from '@electron/asar'
import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { run } from '../scripts/programs'
import { expect, test } from './application'
import { button, startSignedIn } from './people'

test('the package for installers holds all that the application needs', async ({ application }) => {
  const at = (...names: string[]) => join(application.home, ...names)

  // Electron's program files can't be had on every machine: empty ones are enough to make the package.
  for (const folder of ['resources', 'locales']) mkdirSync(at('electron', folder), { recursive: true })
  writeFileSync(at('electron', 'electron'), '')
  const { version } = JSON.parse(readFileSync('node_modules/electron/package.json', 'utf8')) as {
    version: string
  }
  writeFileSync(at('electron', 'version'), version)
  for (const name of ['openclaw', 'openclaw/node_modules/ws', 'baileys']) {
    mkdirSync(at('runtime/node_modules', name), { recursive: true })
    writeFileSync(at('runtime/node_modules', name, 'package.json'), '{}')
  }
  const configuration = readFileSync('electron-builder.yml', 'utf8')
    .replace('output: release', `output: ${at('release')}`)
    .replaceAll('build/openclaw/', at('runtime/'))
  writeFileSync(at('package.yml'), `${configuration}\nelectronDist: ${at('electron')}\n`)
  await run('electron-builder', ['--publish', 'never', '--dir', '--linux', '--config', at('package.yml')])

  const resources = at('release', 'linux-unpacked', 'resources')
  // The agent runtime has its own packages, and the application finds what lies beside it.
  const ofRuntime = createRequire(join(resources, 'openclaw/package.json'))
  for (const name of ['ws', 'baileys']) expect(ofRuntime.resolve(`${name}/package.json`)).toContain(resources)

  const packaged = at('application')
  extractAll(join(resources, 'app.asar'), packaged)
  symlinkSync(join(resources, 'resources'), join(packaged, 'resources'))
  const { dependencies } = JSON.parse(readFileSync(join(packaged, 'package.json'), 'utf8')) as {
    dependencies: Record<string, string>
  }
  const imports = Object.keys(dependencies).map(name => `await import('${name}');`)
  execFileSync(process.execPath, ['--input-type=module', '-e', imports.join('')], { cwd: packaged })

  // Our own shell takes Electron's place.
  for (const part of ['node_modules', 'shell', 'shell-page']) {
    cpSync(join('dist-electron', part), join(packaged, 'dist-electron', part), { recursive: true })
  }
  application.service = join(packaged, 'dist-electron/main/index.js')
  const page = await startSignedIn(application)
  await expect(button(page, 'Account')).toBeVisible()
})

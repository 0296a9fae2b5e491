import { existsSync, symlinkSync, unlinkSync } from 'node:fs'
import { expect, test } from 'vitest'
import { ensureChannelPluginInstalled, ensureConfiguredPluginsUpgraded } from './plugin-install'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
const BUNDLED = 'build/openclaw-plugins/wecom'
const PACKAGE = 'node_modules/@wecom/wecom-openclaw-plugin'
const INSTALLED = '.openclaw/extensions/wecom'

function writePlugin(folder: string, version: string, more: object = {}): void {
  home.write(`${folder}/openclaw.plugin.json`, { id: 'wecom-openclaw-plugin', channels: ['wecom'] })
  home.write(`${folder}/package.json`, {
    name: '@wecom/wecom-openclaw-plugin',
    version,
    main: 'i.js',
    ...more,
  })
  home.write(`${folder}/i.js`, `register({ id: 'wecom-openclaw-plugin', pluginId: "wecom-openclaw-plugin" })`)
}
const json = (path: string): unknown => JSON.parse(home.read(path))

test('a missing plugin is copied, and gets the id by which the runtime looks for it', async () => {
  expect(await ensureChannelPluginInstalled('wecom')).toEqual({
    installed: false,
    warning: `Bundled WeCom plugin mirror not found. Checked: ${home.at(BUNDLED)}`,
  })
  writePlugin(BUNDLED, '1.0', { openclaw: { install: { npmSpec: '@wecom/wecom-openclaw-plugin@1' } } })
  const twoSaves = [ensureChannelPluginInstalled('wecom'), ensureChannelPluginInstalled('wecom')]
  expect(await Promise.all(twoSaves)).toEqual([{ installed: true }, { installed: true }])
  expect(json(`${INSTALLED}/openclaw.plugin.json`)).toEqual({ id: 'wecom', channels: ['wecom'] })
  expect(json(`${INSTALLED}/package.json`)).toMatchObject({
    name: '@wecom/wecom',
    openclaw: { install: { npmSpec: '@wecom/wecom@1' } },
  })
  expect(home.read(`${INSTALLED}/i.js`)).toBe(`register({ id: 'wecom', pluginId: "wecom-openclaw-plugin" })`)
})

test.each([
  ['1.0', '1.0', BUNDLED, 'mine'],
  ['2.0', '1.0', BUNDLED, undefined],
  ['', '1.0', BUNDLED, 'mine'],
  ['', '1.0', PACKAGE, undefined],
])('an installed version "%s" beside "%s" in %s', async (installed, version, source, own) => {
  writePlugin(INSTALLED, installed)
  home.write(`${INSTALLED}/own.txt`, 'mine')
  home.write('node_modules/openclaw/package.json', {})
  writePlugin(source, version)
  home.store({ plugins: { allow: ['wecom'] } })
  await ensureConfiguredPluginsUpgraded()
  expect(existsSync(home.at(`${INSTALLED}/own.txt`)) ? 'mine' : undefined).toBe(own)
  expect(json(`${INSTALLED}/openclaw.plugin.json`)).toMatchObject({ id: 'wecom' })
})

test.skipIf(process.platform === 'win32')(
  'a copy that fails leaves the installed plugin whole, and the channel can still be saved',
  async () => {
    writePlugin(INSTALLED, '1.0')
    writePlugin(BUNDLED, '2.0')
    symlinkSync(home.at('nowhere'), home.at(`${BUNDLED}/broken`))
    expect(await ensureChannelPluginInstalled('wecom')).toEqual({ installed: true })
    expect(json(`${INSTALLED}/package.json`)).toMatchObject({ version: '1.0' })
    expect(existsSync(home.at('.openclaw/extensions/wecom/broken'))).toBe(false)
  },
)

test.skipIf(process.platform === 'win32')(
  'whoever runs from source gets the plugin of their packages, with what it needs',
  async () => {
    const store = 'node_modules/.store'
    writePlugin(`${store}/wecom/node_modules/@wecom/plugin`, '3.0', {
      dependencies: { a: '1' },
      peerDependencies: { openclaw: '*' },
    })
    home.write(`${store}/wecom/node_modules/a/package.json`, { dependencies: { b: '1' } })
    home.write('node_modules/b/package.json', {})
    home.write('node_modules/openclaw/package.json', {})
    home.write('node_modules/@wecom/x', '')
    unlinkSync(home.at('node_modules/@wecom/x'))
    symlinkSync(home.at(`${store}/wecom/node_modules/@wecom/plugin`), home.at(PACKAGE))
    expect(await ensureChannelPluginInstalled('wecom')).toEqual({ installed: true })
    const packages = ['a', 'b', 'openclaw'].filter(name =>
      existsSync(home.at(`${INSTALLED}/node_modules/${name}/package.json`)),
    )
    expect(packages).toEqual(['a', 'b'])
  },
)

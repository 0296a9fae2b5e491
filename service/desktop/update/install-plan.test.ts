import { expect, test } from 'vitest'
import { bundlePlace, planInstallation, type InstallPlan, type Installed } from './install-plan'

const MAC = '/Applications/Kelvane.app/Contents/MacOS/Kelvane'
const LINUX = '/opt/Kelvane/kelvane'

test.each<[NodeJS.Platform, file: string, InstallPlan, Partial<Installed>?]>([
  [
    'darwin',
    '/t/K.ZIP',
    { kind: 'bundle', folder: '/t/new', unpack: ['unzip', '-q', '-o', '/t/K.ZIP', '-d', '/t/new'] },
  ],
  [
    'darwin',
    '/t/K.dmg',
    {
      kind: 'bundle',
      folder: '/t/new',
      unpack: ['hdiutil', 'attach', '/t/K.dmg', '-nobrowse', '-quiet', '-mountpoint', '/t/new'],
      release: ['hdiutil', 'detach', '/t/new'],
    },
  ],
  [
    'darwin',
    '/t/K.pkg',
    {
      kind: 'tool',
      install: ['installer', '-pkg', '/t/K.pkg', '-target', '/', '-verbose'],
      restart: ['open', '-n', '/Applications/Kelvane.app', '--args', '--relaunch'],
      mayNeedHelp: true,
    },
  ],
  ['darwin', '/t/K.tar', { kind: 'open' }],
  ['win32', 'C:\\K.exe', { kind: 'after-exit', install: ['C:\\K.exe', '/S', '--updated', '--force-run'] }],
  [
    'win32',
    'C:\\K.MSI',
    { kind: 'after-exit', install: ['msiexec.exe', '/i', 'C:\\K.MSI', '/qn', '/norestart'] },
  ],
  ['linux', '/t/K.deb', { kind: 'tool', install: ['pkexec', 'dpkg', '-i', '/t/K.deb'], restart: [LINUX] }],
  ['linux', '/t/K.rpm', { kind: 'tool', install: ['pkexec', 'rpm', '-U', '/t/K.rpm'], restart: [LINUX] }],
  ['linux', '/t/K.AppImage', { kind: 'program', path: '/t/K.AppImage' }],
  ['linux', '/t/K.AppImage', { kind: 'program', path: '/home/K.AppImage' }, { appImage: '/home/K.AppImage' }],
])('the plan on %s for %s', (platform, file, plan, installed) => {
  const executable = platform === 'darwin' ? MAC : LINUX
  expect(
    planInstallation(file, '/t/new', { platform, executable, appImage: undefined, ...installed }),
  ).toEqual(plan)
})

test.each([
  ['/Users/a/Tools/Kelvane 2.app/Contents/MacOS/Kelvane', '/Users/a/Tools/Kelvane 2.app'],
  ['/Volumes/Kelvane/Kelvane.app/Contents/MacOS/Kelvane', '/Applications/New.app'],
  ['/private/var/folders/x/AppTranslocation/1/d/Kelvane.app/Contents/MacOS/Kelvane', '/Applications/New.app'],
])('the new bundle for %s goes to %s', (executable, place) =>
  expect(bundlePlace(executable, 'New.app', '/Applications')).toBe(place),
)

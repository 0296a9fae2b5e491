import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { moveHome } from './runtime'

// Other systems' dialogs find the user's folders by themselves.
test.skipIf(process.platform !== 'linux')(
  'a trial’s home shows the user’s own folders, by their present names',
  () => {
    const user = realpathSync(mkdtempSync(join(tmpdir(), 'home-')))
    vi.stubEnv('XDG_CONFIG_HOME', '')
    const make = (...names: string[]) =>
      names.forEach(name => mkdirSync(join(user, name), { recursive: true }))
    const start = () => {
      vi.stubEnv('HOME', user)
      const home = moveHome()
      const shown = readdirSync(home).filter(name => !name.startsWith('.'))
      return Object.fromEntries(shown.map(name => [name, realpathSync(join(home, name)).replace(user, '~')]))
    }

    make('.config', '.openclaw', 'Documents', 'Téléchargements', '.kelvane-trial/Bilder', 'Bilder')
    writeFileSync(join(user, 'notes.txt'), '')
    writeFileSync(join(user, '.config/user-dirs.dirs'), '# …\nXDG_DOWNLOAD_DIR="$HOME/Téléchargements"\n')
    const shown = {
      Bilder: '~/.kelvane-trial/Bilder',
      Documents: '~/Documents',
      Downloads: '~/Téléchargements',
      Téléchargements: '~/Téléchargements',
    }
    expect(start()).toEqual(shown)

    rmSync(join(user, 'Documents'), { recursive: true })
    symlinkSync(join(user, 'Bilder'), join(user, 'Pictures'))
    const { Documents: _gone, ...others } = shown
    expect(start()).toEqual({ ...others, Pictures: '~/Bilder' })
    rmSync(user, { recursive: true })
  },
)

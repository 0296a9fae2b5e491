import { createHash } from 'node:crypto'
import { mkdirSync, renameSync, symlinkSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname } from 'node:path'
import { expect, test, vi } from 'vitest'
import { NO_PACKAGE } from '#contract/updates'
import { useTestFolder } from '../../core/test-folder'
import { AppUpdater } from './app-updater'

const folder = useTestFolder()

test.skipIf(process.platform === 'win32')(
  'a package is neither installed nor used again from a folder that somebody has exchanged',
  async () => {
    vi.stubEnv('TMPDIR', folder.at())
    const server = createServer((_, response) => response.end('package'))
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
    const updater = new AppUpdater()
    const download = () =>
      updater.download(
        {
          url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
          filename: 'Kelvane package',
          expectedSize: 7,
          expectedDigest: createHash('sha256').update('package').digest('hex'),
        },
        () => undefined,
      )
    const path = await download()
    expect(await download()).toBe(path)
    mkdirSync(folder.at('theirs'))
    renameSync(dirname(path), folder.at('theirs/folder'))
    symlinkSync(folder.at('theirs/folder'), dirname(path))
    await expect(updater.quitAndInstall()).rejects.toThrow(NO_PACKAGE)
    expect(await download()).not.toBe(path)
    server.close()
    vi.unstubAllEnvs()
  },
)

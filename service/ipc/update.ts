import { errorText } from '#contract/error-text'
import type { SystemArchitectureInfo } from '#contract/updates'
import { logger } from '../core/logger'
import { handle, push } from '../core/request-channel'
import { registerOperations, type Doors } from './operations'
import { outcomeOf } from './outcome'

const done = { success: true } as const

export function registerUpdateHandlers({ appUpdater, getMainWindow, actions }: Doors): void {
  registerOperations(actions, {
    'update:version': { run: appUpdater.getCurrentVersion },
    'update:install': {
      run: () => outcomeOf(() => appUpdater.quitAndInstall()),
      runInEnvelope: async () => {
        await appUpdater.quitAndInstall()
        return done
      },
    },
    'update:cancelAutoInstall': { run: () => done },
  })

  handle('update:downloadFile', async (url, filename, expectedSize, expectedDigest) => {
    const outcome = await appUpdater
      .download({ url, filename, expectedSize, expectedDigest }, progress =>
        push(getMainWindow(), 'update:download-progress', progress),
      )
      .then(
        filePath => ({ success: true, filePath }) as const,
        (error: unknown) => ({ success: false, error: errorText(error) }) as const,
      )
    // The answer names the log file, which the user may open at once.
    logger.flushLogBufferSync()
    return { ...outcome, logPath: logger.getLogFilePath() }
  })

  handle('system:getArchitecture', getSystemArchitecture)

  // Older operations. They change nothing, since the pages themselves look for updates and start the download.
  const status = () => ({ status: 'idle', version: appUpdater.getCurrentVersion() })
  actions.set('update:status', status)
  actions.set('update:check', () => ({ success: true, status: status() }))
  for (const action of ['download', 'setChannel', 'setAutoDownload'])
    actions.set(`update:${action}`, () => done)
}

const getSystemArchitecture = (): SystemArchitectureInfo => ({
  success: true,
  architecture: process.arch.includes('arm') ? 'ARM64' : 'X86_64',
  arch: process.arch,
  platform: process.platform,
  isRosetta: false,
})

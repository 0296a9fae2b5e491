import { app } from 'electron'
import type { OtaDownloadProgress } from '#contract/updates'
import { logger } from '../../core/logger'
import { downloadPackage, type PackageRequest } from './download-package'
import { installPackage } from './install-package'

/** Fetches the application's update and installs it, one thing at a time. */
export class AppUpdater {
  /** What is installed on request; a restart forgets it. */
  private deviceCloudDownloadPath: string | undefined
  private running: 'downloaded' | 'installed' | undefined

  getCurrentVersion = (): string => app.getVersion()

  /** Answers the package's path. */
  download(request: PackageRequest, onProgress: (progress: OtaDownloadProgress) => void): Promise<string> {
    return this.alone('downloaded', async () => {
      this.deviceCloudDownloadPath = await downloadPackage(request, onProgress)
      return this.deviceCloudDownloadPath
    })
  }

  quitAndInstall(): Promise<void> {
    return this.alone('installed', async () => {
      if (!this.deviceCloudDownloadPath) throw new Error('No downloaded file found for installation')
      await installPackage(this.deviceCloudDownloadPath)
    })
  }

  private async alone<T>(becoming: 'downloaded' | 'installed', work: () => Promise<T>): Promise<T> {
    if (this.running) throw new Error(`An update is being ${this.running} already`)
    this.running = becoming
    try {
      return await work()
    } catch (error) {
      logger.error(`[Updater] The update can’t be ${becoming}:`, error)
      throw error
    } finally {
      this.running = undefined
    }
  }
}

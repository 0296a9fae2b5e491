import { app } from 'electron'
import { NO_PACKAGE, type OtaDownloadProgress } from '#contract/updates'
import { logger } from '../../core/logger'
import { hasOwnFileInOwnFolder } from '../../core/shared-folder'
import { downloadPackage, nameFailure, type PackageRequest } from './download-package'
import { installPackage } from './install-package'

/** Fetches the application's update and installs it, one thing at a time. */
export class AppUpdater {
  /** The downloaded package, which is installed on request. After a restart it has to be downloaded again. */
  private ready: { digest: string; path: string } | undefined
  private onItsWay: { digest: string; path: Promise<string> } | undefined
  private running: 'downloaded' | 'installed' | undefined

  getCurrentVersion = (): string => app.getVersion()

  /** Returns the package's path. A page that was reloaded may ask again: the package isn't downloaded twice. */
  async download(
    request: PackageRequest,
    onProgress: (progress: OtaDownloadProgress) => void,
  ): Promise<string> {
    const digest = request.expectedDigest
    if (this.onItsWay?.digest === digest) return await this.onItsWay.path
    if (this.ready?.digest === digest && hasOwnFileInOwnFolder(this.ready.path)) return this.ready.path
    return await this.alone('downloaded', async () => {
      this.onItsWay = { digest, path: downloadPackage(request, onProgress) }
      try {
        const path = await this.onItsWay.path
        this.ready = { digest, path }
        return path
      } finally {
        this.onItsWay = undefined
      }
    })
  }

  quitAndInstall(): Promise<void> {
    return this.alone('installed', async () => {
      // The system may have deleted the package from its temporary folder, where another user can then take its name.
      if (!this.ready || !hasOwnFileInOwnFolder(this.ready.path)) throw new Error(NO_PACKAGE)
      await installPackage(this.ready.path)
    })
  }

  private async alone<T>(becoming: 'downloaded' | 'installed', work: () => Promise<T>): Promise<T> {
    if (this.running) throw new Error(`An update is being ${this.running} already`)
    this.running = becoming
    try {
      return await work()
    } catch (error) {
      const failure = becoming === 'installed' ? 'quitAndInstall failed:' : nameFailure(error)
      logger.error(`[Updater] ${failure}`, error)
      throw error
    } finally {
      this.running = undefined
    }
  }
}

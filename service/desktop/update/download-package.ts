import { app } from 'electron'
import { createHash } from 'node:crypto'
import { createWriteStream, rmSync } from 'node:fs'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { reasonText } from '#contract/reasons'
import { DOWNLOAD_TIMEOUT, type OtaDownloadProgress } from '#contract/updates'
import { isFolderName } from '../../core/folders'
import { logger } from '../../core/logger'
import { startPatience } from '../../core/patience'
import { isCompressed, proxyAwareFetch } from '../../core/proxy-aware-fetch'
import { runningAppImage } from '../app-image'

const DOWNLOAD_STALL_MS = 30_000
const OTA_DOWNLOAD_PROGRESS_THROTTLE_MS = 200
/** The log hears of the progress only when it has grown by so much. */
const LOGGED_PERCENT = 10
const WRITE_BUFFER_BYTES = 1024 * 1024
/** A package without end would fill the disk. An announced size may be wrong: it only raises the limit. */
const LARGEST_PACKAGE_BYTES = 2_000_000_000

/** Begins the names of our folders in the temporary folder. */
const FOLDER_PREFIX = 'kelvane-package-'

export interface PackageRequest {
  url: string
  filename: string
  /** The package's size in bytes; 0 when the cloud doesn't tell it. */
  expectedSize: number
  /** SHA-256 or, from older entries of the cloud, MD5, in hexadecimal digits. */
  expectedDigest: string
}

/**
 * Downloads a package into a new folder of its own and returns its path. All users of a Linux computer share the
 * temporary folder, and nobody can replace another user's file there. Earlier packages go once the new one is whole and
 * has the expected digest.
 */
export async function downloadPackage(
  request: PackageRequest,
  onProgress: (progress: OtaDownloadProgress) => void,
  { folder = app.getPath('temp'), stallMs = DOWNLOAD_STALL_MS, largestBytes = LARGEST_PACKAGE_BYTES } = {},
): Promise<string> {
  const { filename, expectedDigest } = request
  if (!isFolderName(filename)) throw new Error(`Invalid file name: ${filename}`)
  const ownFolder = await mkdtemp(join(folder, FOLDER_PREFIX))
  const path = join(ownFolder, filename)
  const removeUnfinished = () => {
    try {
      rmSync(ownFolder, { recursive: true, force: true })
    } catch (error) {
      // Raised during the exit, it would keep the process alive.
      logger.warn('[Updater] An unfinished package stays:', error)
    }
  }
  process.once('exit', removeUnfinished)
  try {
    const digest = await writePackage(request, path, onProgress, { stallMs, largestBytes })
    if (digest !== expectedDigest.toLowerCase()) {
      throw new Error(`The package has the digest ${digest} instead of ${expectedDigest}`)
    }
  } catch (error) {
    removeUnfinished()
    throw error
  } finally {
    process.off('exit', removeUnfinished)
  }
  await removeEarlierPackages(ownFolder)
  return path
}

async function removeEarlierPackages(present: string): Promise<void> {
  const folder = dirname(present)
  const names = await readdir(folder)
  // An AppImage that has taken the place of another kind of package runs where it was downloaded.
  const needed = [present, dirname(runningAppImage() ?? '')].map(path => basename(path))
  const earlier = names.filter(name => name.startsWith(FOLDER_PREFIX) && !needed.includes(name))
  // Other users' packages can't be removed, and needn't be.
  await Promise.allSettled(earlier.map(name => rm(join(folder, name), { recursive: true, force: true })))
}

/** Downloads the package to `path`, and returns the digest of what has arrived. */
async function writePackage(
  { url, expectedSize, expectedDigest }: PackageRequest,
  path: string,
  onProgress: (progress: OtaDownloadProgress) => void,
  { stallMs, largestBytes }: { stallMs: number; largestBytes: number },
): Promise<string> {
  const hash = createHash(digestAlgorithm(expectedDigest))
  const { origin, pathname } = new URL(url)
  const address = origin + pathname // the query may hold a key
  log('Downloading file:', address, 'to', path)
  log('Download directory:', dirname(path))
  log('Download filename:', basename(path))
  log('Expected size:', expectedSize || 'unknown')
  log('Log file:', logger.getLogFilePath() ?? '(not ready)')
  log('GET', address)
  const patience = startPatience(stallMs, DOWNLOAD_TIMEOUT)
  try {
    const response = await proxyAwareFetch(url, {
      headers: { 'accept-encoding': 'identity' },
      signal: patience.signal,
    })
    if (response.status !== 200) {
      await response.body?.cancel()
      throw new Error(reasonText('Download failed with status {status}', { status: response.status }))
    }
    const body = Readable.fromWeb(response.body as ReadableStream)
    const length = isCompressed(response) ? 0 : Number(response.headers.get('content-length'))
    const size = length > 0 ? length : expectedSize
    log(`Starting download: ${size || 'unknown'} bytes (expected: ${expectedSize || 'none'})`)
    const report = startReport(size, onProgress)
    const limit = Math.max(expectedSize, largestBytes)
    body.on('data', (chunk: Uint8Array) => {
      patience.renew(stallMs, DOWNLOAD_TIMEOUT)
      hash.update(chunk)
      if (report.add(chunk.length) > limit) {
        body.destroy(new Error(`The package is larger than ${limit} bytes`))
      }
    })
    // A buffer for several chunks lets them be written at once, which saves more time than the digest takes.
    const file = createWriteStream(path, { flags: 'wx', highWaterMark: WRITE_BUFFER_BYTES })
    await pipeline(body, file).finally(() => report.end())
    log('Download completed:', path)
    log('Downloaded file size:', file.bytesWritten, 'bytes')
    return hash.digest('hex')
  } catch (error) {
    // After our own time-out the HTTP client may raise an error of its own, which wouldn't tell the reason.
    throw patience.signal.aborted ? patience.signal.reason : error
  } finally {
    patience.end()
  }
}

const log = (message: string, ...details: unknown[]) => logger.info(`[Updater] ${message}`, ...details)

/** How the log calls a failure of `downloadPackage`. */
export function nameFailure(error: unknown): string {
  const { message, syscall } = error as NodeJS.ErrnoException
  if (message === DOWNLOAD_TIMEOUT)
    return `Download stall timeout (${DOWNLOAD_STALL_MS / 1000}s no data), aborting`
  return syscall ? 'File write error:' : 'Download request error:'
}

function digestAlgorithm(digest: string): string {
  if (/^[\da-f]{64}$/i.test(digest)) return 'sha256'
  if (/^[\da-f]{32}$/i.test(digest)) return 'md5'
  throw new Error('A package without a known digest is not downloaded')
}

/** Reports the progress of the download at once, then at short intervals until its end. */
function startReport(size: number, onProgress: (progress: OtaDownloadProgress) => void) {
  const startedAt = performance.now()
  let transferred = 0
  let loggedPercent = -LOGGED_PERCENT
  const report = () => {
    const percent = size ? Math.min(100, (transferred / size) * 100) : 0
    onProgress({
      transferred,
      total: size || transferred,
      percent,
      bytesPerSecond: transferred / Math.max((performance.now() - startedAt) / 1000, 0.001),
      delta: 0,
    })
    if (percent < loggedPercent + LOGGED_PERCENT) return
    loggedPercent = percent
    log(`Download progress: ${percent.toFixed(1)}% (${transferred}/${size || '?'})`)
  }
  report()
  const timer = setInterval(report, OTA_DOWNLOAD_PROGRESS_THROTTLE_MS)
  return {
    /** Answers how many bytes have arrived. */
    add: (bytes: number) => (transferred += bytes),
    end() {
      clearInterval(timer)
      report()
    },
  }
}

import { rmSync } from 'node:fs'
import { open, rm, stat, type FileHandle } from 'node:fs/promises'
import { reasonText } from '#contract/reasons'
import { move, SCANNER_MS } from '../core/move'
import { startPatience } from '../core/patience'
import { isCompressed, isIncompleteNetworkBodyError, proxyAwareFetch } from '../core/proxy-aware-fetch'
import { logger } from '../core/logger'
import { isBlockedHostname } from '../core/blocked-hostname'

const MAX_ATTEMPTS = 5
const MAX_REDIRECTS = 8
const FIRST_BYTE_MS = 120_000
/** The longest silence while a body arrives. */
const STALL_MS = 60_000
const STALLED = reasonText('download stalled')

interface DownloadOptions {
  url: string
  destPath: string
  headers?: Record<string, string>
}

/** Raised when the service sends a message in place of the file. */
export class RefusedDownloadError extends Error {
  override readonly name = 'RefusedDownloadError'
  constructor(
    message: string,
    /** The service's business code; 0 when it gives none. */
    readonly code: number,
  ) {
    super(message)
  }
}

/** Raised when the part that has arrived so far can't be continued: the next attempt begins anew. */
class UselessPartError extends Error {}

/** Where a part file comes from. Only a part that this process has begun itself is continued. */
interface PartOrigin {
  /** Without its query, which may hold a token that changes. */
  address: string
  /** Size of the whole file in bytes; 0 while unknown. */
  total: number
  etag: string | null
  /** The server has sent the part compressed, and can't be asked for what follows it. */
  isCompressed: boolean
}
const UNKNOWN_FILE = { total: 0, etag: null, isCompressed: false }
const origins = new Map<string, PartOrigin>()
const running = new Set<string>()

process.once('exit', () => {
  for (const partPath of origins.keys()) {
    try {
      rmSync(partPath, { force: true })
    } catch (error) {
      // Raised here, it would keep the process alive.
      logger.warn('[meeting-download] A part file stays:', error)
    }
  }
})

/**
 * Fetches a file of any size. What arrives is kept in a part file beside the destination and continued after a broken
 * connection, also by a later call. Only a whole file is moved to the destination.
 */
export async function downloadUrlToFile({ url, destPath, headers = {} }: DownloadOptions) {
  const target = new URL(url)
  if (!isHttp(target)) throw new Error('Only http/https are allowed')
  if (isBlockedHostname(target.hostname)) throw new Error('Blocked hostname')
  if (running.has(destPath)) throw new Error(reasonText('This file is being downloaded already'))
  running.add(destPath)
  try {
    return await downloadInAttempts(target, destPath, headers)
  } finally {
    running.delete(destPath)
  }
}

async function downloadInAttempts(url: URL, destPath: string, headers: Record<string, string>) {
  const path = url.pathname
  const partPath = `${destPath}.part`
  const address = url.origin + path
  let origin = origins.get(partPath)
  if (origin?.address !== address) {
    await rm(partPath, { force: true })
    origin = { address, ...UNKNOWN_FILE }
    origins.set(partPath, origin)
  }

  for (let attempt = 1; ; attempt++) {
    if (origin.isCompressed) await rm(partPath, { force: true })
    const startOffset = await fileSize(partPath)
    logger.info('[meeting-download] stream 开始', { path, attempt, startOffset })
    try {
      const statusCode = await downloadOnce(url, partPath, headers, startOffset, origin)
      const bytesWritten = await fileSize(partPath)
      await move(partPath, destPath, { patienceMs: SCANNER_MS })
      origins.delete(partPath)
      logger.info('[meeting-download] stream 完成', { destPath, bytesWritten, attempts: attempt })
      return { bytesWritten, statusCode }
    } catch (error) {
      const useless = error instanceof UselessPartError
      const retryable = useless || isRetryableDownloadError(error)
      logger.warn('[meeting-download] stream 失败将重试', {
        attempt,
        startOffset,
        error: String(error),
        retryable,
      })
      if (useless) {
        await rm(partPath, { force: true })
        Object.assign(origin, UNKNOWN_FILE)
      }
      if (isDiskFull(error)) {
        // On a full disk the part file would keep everything else from being saved too.
        await rm(partPath, { force: true })
        origins.delete(partPath)
      }
      if (!retryable || attempt === MAX_ATTEMPTS) throw error
    }
  }
}

/** Sends one request for the bytes that the part file lacks and adds them to it. Returns the HTTP status. */
async function downloadOnce(
  url: URL,
  partPath: string,
  headers: Record<string, string>,
  startOffset: number,
  origin: PartOrigin,
): Promise<number> {
  const patience = startPatience(FIRST_BYTE_MS, reasonText('download first-byte timeout'))
  try {
    const response = await proxyAwareFetch(
      url,
      { headers: requestHeaders(headers, startOffset), signal: patience.signal },
      { onRedirect: redirectRules() },
    )
    patience.renew(STALL_MS, STALLED)
    const { status } = response
    const contentRange = response.headers.get('content-range') ?? ''
    const range = parseContentRange(contentRange)
    const contentLength = Number(response.headers.get('content-length')) || 0
    logger.info('[meeting-download] stream 响应', { status, startOffset, contentLength, contentRange })

    if (status === 416 && startOffset > 0) {
      await response.body?.cancel()
      if (range.total === startOffset) return status
      throw new UselessPartError(noFile(status))
    }
    await refuseMessages(response)
    if (status !== 200 && status !== 206) {
      await response.body?.cancel()
      throw new Error(noFile(status))
    }

    const resumes = status === 206
    const compressed = isCompressed(response)
    const total = compressed ? 0 : resumes ? range.total : contentLength
    const etag = response.headers.get('etag')
    if (resumes && (compressed || range.start !== startOffset || !isSameFile(origin, total, etag))) {
      await response.body?.cancel()
      throw new UselessPartError('download changed meanwhile')
    }

    let bytesWritten = resumes ? startOffset : 0
    let part: FileHandle | undefined
    try {
      for await (const chunk of (response.body ?? []) as AsyncIterable<Uint8Array>) {
        patience.renew(STALL_MS, STALLED)
        if (!part) {
          if (!resumes && beginsLikeMessage(chunk)) throw new RefusedDownloadError(noFile(status), 0)
          part = await open(partPath, resumes ? 'a' : 'w')
          Object.assign(origin, { total, etag, isCompressed: compressed })
        }
        await part.writeFile(chunk)
        bytesWritten += chunk.length
      }
    } finally {
      await part?.close()
    }
    if (total > 0 && bytesWritten !== total)
      throw new Error(reasonText('download incomplete: {bytes}/{total}', { bytes: bytesWritten, total }))
    if (bytesWritten === 0) throw new Error(reasonText('download empty'))
    return status
  } catch (error) {
    // After our own time-out the HTTP client may raise an error of its own, which wouldn't tell the reason.
    throw patience.signal.aborted ? patience.signal.reason : error
  } finally {
    patience.end()
  }
}

function requestHeaders(given: Record<string, string>, startOffset: number): Headers {
  const headers = new Headers(given)
  for (const name of ['content-length', 'host']) headers.delete(name)
  headers.set('accept-encoding', 'identity')
  if (startOffset > 0) headers.set('range', `bytes=${startOffset}-`)
  return headers
}

function redirectRules(): (target: URL) => void {
  let redirects = 0
  return target => {
    redirects += 1
    if (redirects > MAX_REDIRECTS) throw new Error('too many redirects')
    if (!isHttp(target)) throw new Error('invalid redirect')
    if (isBlockedHostname(target.hostname)) throw new Error('blocked redirect hostname')
  }
}

const isHttp = ({ protocol }: URL) => protocol === 'http:' || protocol === 'https:'

const noFile = (status: number) => reasonText('Download failed with status {status}', { status })

/** Errors come as JSON or as a page, often with status 200: such a reply must not be saved as the file. */
async function refuseMessages(response: Response): Promise<void> {
  if (!/json|text\/html/i.test(response.headers.get('content-type') ?? '')) return
  const reply = (await response.json().catch(() => null)) as { code?: unknown; message?: unknown } | null
  const message = typeof reply?.message === 'string' && reply.message.trim()
  throw new RefusedDownloadError(message || noFile(response.status), Number(reply?.code) || 0)
}

/** For messages that are sent as if they were the file. */
const beginsLikeMessage = (chunk: Uint8Array): boolean =>
  /^\s*(<!doctype|<html|\{\s*")/i.test(new TextDecoder().decode(chunk.subarray(0, 64)))

const isSameFile = (origin: PartOrigin, total: number, etag: string | null) =>
  (!origin.total || !total || origin.total === total) && (!origin.etag || !etag || origin.etag === etag)

/** Reads a header such as "bytes 100-199/5000". An unknown start becomes NaN, an unknown total 0. */
function parseContentRange(header: string): { start: number; total: number } {
  const [, start, total] = /^bytes (?:(\d+)-\d+|\*)\/(\d+|\*)\s*$/i.exec(header) ?? []
  return { start: Number(start ?? NaN), total: Number(total) || 0 }
}

const RETRYABLE =
  /terminated|econnreset|socket hang up|und_err_socket|other side closed|err_connection_reset|err_network_io_suspended|download incomplete|download stalled|aborted/i

/** Whether the connection broke, so that another attempt may succeed at once. */
function isRetryableDownloadError(error: unknown): boolean {
  if (isIncompleteNetworkBodyError(error) || RETRYABLE.test(String(error))) return true
  // Node's own HTTP client tells the reason in `cause`.
  return error instanceof Error && error.cause !== undefined && isRetryableDownloadError(error.cause)
}

const isDiskFull = (error: unknown) =>
  ['ENOSPC', 'EDQUOT'].includes((error as NodeJS.ErrnoException).code ?? '')

const fileSize = (path: string): Promise<number> =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  )

/*
 * Serves a package of 300 MB from a child process and compares the application's checked download
 * with streaming the same bytes into a file. The first checked download also gives the memory
 * figure; after it, plain and checked downloads take turns and the fastest of each counts. The
 * child process and the folder are removed even when a step throws.
 */
import './our-shell'
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { peakMemory, timeOf } from './figures'
import { report, reportBytes } from './report'

const MB = 1024 * 1024
const PACKAGE_BYTES = 300 * MB
/**
 * A download that held the whole package in memory would grow by some 300 MB and fail.
 */
const GROWTH_LIMIT_BYTES = 60 * MB
const ALLOWED_FACTOR = 1.3

/** A cloud in a process of its own, so that its memory isn't counted. */
const CLOUD = `
const block = Buffer.alloc(${MB}, 'kelvane')
require('node:http').createServer((request, response) => {
  response.setHeader('Content-Length', ${PACKAGE_BYTES})
  require('node:stream').Readable.from((function* () {
    for (let sent = 0; sent < ${PACKAGE_BYTES}; sent += ${MB}) yield block
  })()).pipe(response)
}).listen(0, '127.0.0.1', function () { console.log(this.address().port) })
`

/** The package of an update is checked while it is being written, beside a download that only writes. */
export default async function updateDownload(): Promise<void> {
  const { app } = await import('electron')
  const { downloadPackage } = await import('../service/desktop/update/download-package')
  const { proxyAwareFetch } = await import('../service/core/proxy-aware-fetch')
  await app.whenReady()
  const cloud = spawn(process.execPath, ['-e', CLOUD], { stdio: ['ignore', 'pipe', 'inherit'] })
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    // The child prints its port once it listens, so the first output also means that requests can
    // begin.
    const [port] = (await once(cloud.stdout, 'data')) as [Buffer]
    const url = `http://cloud.kelvane.test:${String(port).trim()}/package`
    const hash = createHash('sha256')
    // Has to repeat the server's blocks exactly. The 7-byte pattern starts anew in each block and
    // doesn't divide 1 MB evenly, so one continuous fill would give another digest.
    for (let sent = 0; sent < PACKAGE_BYTES; sent += MB) hash.update(Buffer.alloc(MB, 'kelvane'))
    const request = {
      url,
      filename: 'Kelvane.AppImage',
      expectedSize: PACKAGE_BYTES,
      expectedDigest: hash.digest('hex'),
    }

    // Measured around the first checked download alone, before the plain ones can add to the
    // figure.
    const before = peakMemory()
    const update = () => downloadPackage(request, () => undefined, { folder })
    const checked = [await timeOf(update)]
    reportBytes('extra memory for a package of 300 MB', peakMemory() - before, GROWTH_LIMIT_BYTES)

    const plain = async () => {
      const { body } = await proxyAwareFetch(url)
      await pipeline(Readable.fromWeb(body as ReadableStream), createWriteStream(join(folder, 'plain')))
    }
    const written: number[] = []
    // Taking turns spreads a busy spell of the machine over both kinds of download.
    for (let round = 0; round < 6; round++) {
      written.push(await timeOf(plain))
      checked.push(await timeOf(update))
    }
    const fastest = Math.min(...written)
    // The limit moves with the machine: if plain writing takes 1,000 ms at best, the checked
    // download must stay below 1,300 ms.
    report('300 MB, checked', Math.min(...checked), ['only written', fastest], fastest * ALLOWED_FACTOR)
  } finally {
    cloud.kill()
    rmSync(folder, { recursive: true })
  }
}

/*
 * Downloads 1 GB from a server in a child process that cuts off its first answers, and measures
 * how far the memory peak rises meanwhile. The same body is then read and thrown away for a time
 * to compare with, and the saved file's SHA-256 is checked against the one the child works out
 * from the same blocks. The service module is imported inside the function because the hook of
 * our-shell has to be registered before `electron` is resolved.
 */
import './our-shell'
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { createReadStream, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { peakMemory } from './figures'
import { reportBytes } from './report'

const MB = 1024 * 1024
/**
 * 1,024 blocks of 1 MB, alike but for the index in their first four bytes, so a piece saved at the
 * wrong place changes the digest. A read from 2.5 MB on starts half way into block 2.
 */
const FILE_BYTES = 1024 * MB
/**
 * A cut answer stops after a quarter of the file, 256 MB. Resumed where it broke off, the download
 * has at most 768 MB after three cuts, and the fourth answer runs to the end.
 */
const CUTS = 3
const GROWTH_LIMIT_BYTES = 100 * MB

/** A cloud in a process of its own, so that its memory isn't counted. It breaks the connection off CUTS times. */
const CLOUD = `
const block = require('node:crypto').createHash('shake256', { outputLength: ${MB} }).digest()
const blockAt = index => { const copy = Buffer.from(block); copy.writeUInt32LE(index); return copy }
function* read(start, end) {
  for (let at = start; at < end; ) {
    const index = Math.floor(at / ${MB})
    const part = blockAt(index).subarray(at - index * ${MB}, end - index * ${MB})
    yield part
    at += part.length
  }
}
const { Readable } = require('node:stream')
let cuts = ${CUTS}
const server = require('node:http').createServer((request, response) => {
  if (request.url === '/digest') {
    const digest = require('node:crypto').createHash('sha256')
    for (const part of read(0, ${FILE_BYTES})) digest.update(part)
    return response.end(digest.digest('hex'))
  }
  const start = Number(/bytes=(\\d+)-/.exec(request.headers.range)?.[1] ?? 0)
  response.writeHead(start ? 206 : 200, {
    'Content-Length': ${FILE_BYTES} - start,
    'Content-Range': 'bytes ' + start + '-' + (${FILE_BYTES} - 1) + '/${FILE_BYTES}',
  })
  const isCut = cuts-- > 0
  const end = isCut ? start + ${FILE_BYTES} / 4 : ${FILE_BYTES}
  Readable.from(read(start, end)).on('end', () => isCut && response.destroy()).pipe(response, { end: !isCut })
}).listen(0, '127.0.0.1', () => console.log(server.address().port))
`

/** A recording of 1 GB that arrives in spite of broken connections, without being held in memory. */
export default async function largeDownload(): Promise<void> {
  const { app } = await import('electron')
  const { downloadUrlToFile } = await import('../service/files/resumable-download')
  await app.whenReady()
  const cloud = spawn(process.execPath, ['-e', CLOUD], { stdio: ['ignore', 'pipe', 'inherit'] })
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    // The child prints its port once it listens, so its first output also tells that it is ready.
    const [port] = (await once(cloud.stdout, 'data')) as [Buffer]
    const origin = `http://cloud.kelvane.test:${String(port).trim()}`
    const destPath = join(folder, 'recording.wav')
    const before = peakMemory()
    const start = performance.now()
    await downloadUrlToFile({ url: `${origin}/recording`, destPath })
    const saved = performance.now()
    // Taken before the plain read and the digest below, whose own memory could raise the peak.
    reportBytes(`extra memory for 1 GB with ${CUTS} cuts`, peakMemory() - before, GROWTH_LIMIT_BYTES)
    for await (const _part of (await fetch(`${origin}/recording`)).body ?? []);
    const seconds = [saved - start, performance.now() - saved].map(time => (time / 1000).toFixed(1))
    console.log(`saved in ${seconds[0]} s; only read, without cuts, in ${seconds[1]} s`)

    const digest = createHash('sha256')
    await pipeline(createReadStream(destPath), digest)
    const whole = digest.digest('hex') === (await (await fetch(`${origin}/digest`)).text())
    console.log(whole ? 'The file is whole.' : 'THE FILE IS DAMAGED.')
    if (!whole) process.exitCode = 1
  } finally {
    cloud.kill()
    rmSync(folder, { recursive: true })
  }
}

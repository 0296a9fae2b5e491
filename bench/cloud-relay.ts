import './our-shell'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Services } from '../service/services'
import { memoryInUse, peakMemory, timeOf } from './figures'
import { report, reportBytes } from './report'

const MB = 1024 * 1024
const DOWNLOAD_BYTES = 100 * MB
const DOWNLOAD_LIMIT_MS = 3000
const PEAK_LIMIT_BYTES = 1024 * MB
const STREAMS = 20
const STREAMS_LAST_MS = 60_000
/**
 * Each stream sends 1008 bytes up to 100 times a second, so 20 streams carry about 2 MB a second
 * and 100 MB in the 50 seconds observed. A relay that kept what it passes on would go far beyond
 * this limit.
 */
const GROWTH_LIMIT_BYTES = 20 * MB
const UPSTREAM_END_LIMIT_MS = 1000

/** A cloud with downloads of any size and endless streams. Its process is its own, so that its memory isn't counted. */
const CLOUD = `
const block = require('node:crypto').randomBytes(1024 * 1024)
let streams = 0
const server = require('node:http').createServer((request, response) => {
  const path = request.url.split('/')
  if (path[1] === 'open') return response.end(String(streams))
  if (path[1] === 'events') {
    streams++
    const timer = setInterval(() => response.write('data: ' + 'x'.repeat(1000) + '\\n\\n'), 10)
    return response.on('close', () => { streams--; clearInterval(timer) })
  }
  response.setHeader('Content-Length', path[2])
  const left = { bytes: Number(path[2]) }
  require('node:stream').Readable.from((function* () {
    for (; left.bytes > 0; left.bytes -= block.length) yield block.subarray(0, left.bytes)
  })()).pipe(response)
}).listen(0, '127.0.0.1', () => console.log(server.address().port))
`

/** What it costs to relay the cloud's replies to the pages: one large recording, and many event streams at once. */
export default async function cloudRelay(): Promise<void> {
  const { startHostApiServer } = await import('../service/host-api/server')
  const { relay } = await import('../service/ipc/host-api-relay')
  const cloud = spawn(process.execPath, ['-e', CLOUD], { stdio: ['ignore', 'pipe', 'inherit'] })
  // The child prints its port only once it listens, so this first output also means that the cloud
  // accepts requests.
  const [cloudPort] = (await once(cloud.stdout, 'data')) as [Buffer]
  // The empty object stands in for all services, which works only while the routes used here touch
  // none of them.
  const server = startHostApiServer({} as Services, 0)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const address = (path: string) => `http://cloud.kelvane.test:${String(cloudPort).trim()}/${path}`

  const download = async (bytes: number) => {
    const body = { url: address(`download/${bytes}`), binaryResponse: true }
    const reply = await relay({ path: '/api/http-proxy', method: 'POST', body }, port)
    return (reply.ok ? reply.data.json : reply) as { success: boolean; error?: string; body?: string }
  }
  const openStreams = async () => Number(await (await fetch(address('open'))).text())

  try {
    const direct = await timeOf(async () =>
      (await fetch(address(`download/${DOWNLOAD_BYTES}`))).arrayBuffer(),
    )
    const relayed = await timeOf(async () => {
      // The body comes back as base64 text, so its length counts only after decoding.
      const bytes = Buffer.from((await download(DOWNLOAD_BYTES)).body ?? '', 'base64').length
      if (bytes !== DOWNLOAD_BYTES) throw new Error(`${bytes} of ${DOWNLOAD_BYTES} bytes arrived`)
    })
    report('100 MB through the relay', relayed, ['downloaded directly', direct], DOWNLOAD_LIMIT_MS)
    reportBytes('peak memory, both ends in one process', peakMemory(), PEAK_LIMIT_BYTES)
    console.log(`600 MB: ${(await download(600 * MB)).error ?? 'NO ERROR'}`)

    const page = new AbortController()
    // `readStream` returns as soon as the reply's headers are there, so all streams are open after
    // this line and go on flowing.
    await Promise.all(Array.from({ length: STREAMS }, () => readStream(port, address('events'), page.signal)))
    await sleep(STREAMS_LAST_MS / 6)
    // The first 10 of the 60 seconds let buffers and connections settle; only the other 50 count
    // as growth.
    const before = memoryInUse()
    await sleep((STREAMS_LAST_MS * 5) / 6)
    reportBytes(`growth under ${STREAMS} event streams`, memoryInUse() - before, GROWTH_LIMIT_BYTES)
    if ((await openStreams()) !== STREAMS) throw new Error(`${await openStreams()} streams are open`)
    const ended = await timeOf(async () => {
      page.abort()
      // The cloud's own count is polled, since an aborted request here doesn't show that the relay
      // has let go of its upstream request.
      while ((await openStreams()) > 0) await sleep(5)
    })
    report(
      'the page leaves, the cloud’s streams end',
      ended,
      ['one request to the cloud', await timeOf(openStreams)],
      UPSTREAM_END_LIMIT_MS,
    )
  } finally {
    cloud.kill()
    server.close()
    // `close` only refuses new connections; those still open would otherwise keep the process
    // alive.
    server.closeAllConnections()
  }
}

async function readStream(port: number, url: string, signal: AbortSignal): Promise<void> {
  const response = await fetch(`http://127.0.0.1:${port}/api/http-stream-proxy`, {
    method: 'POST',
    body: JSON.stringify({ url }),
    signal,
  })
  // Reading on and discarding everything keeps the stream from stalling. It isn't awaited because
  // it ends only with the abort, whose rejection is swallowed here.
  void response.body?.pipeTo(new WritableStream()).catch(() => undefined)
}

import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { basename, dirname } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { OtaDownloadProgress } from '#contract/updates'
import { downloadPackage, type PackageRequest } from './download-package'
import { useTestFolder } from '../../core/test-folder'

const PACKAGE = Buffer.alloc(300_000, 'kelvane')
const digest = (algorithm: string) => createHash(algorithm).update(PACKAGE).digest('hex')

const folder = useTestFolder()
let server: Server
let answer: RequestListener
let requests = 0

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  requests = 0
  answer = (_request, response) => response.end(PACKAGE)
  server = createServer((request, response) => {
    requests++
    answer(request, response)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
})
afterEach(() => {
  server.close()
  server.closeAllConnections()
  vi.restoreAllMocks()
})

function download(changes: Partial<PackageRequest> = {}, limits = {}) {
  const progress: OtaDownloadProgress[] = []
  const request = {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/package`,
    filename: 'Kelvane.exe',
    expectedSize: 600_000,
    expectedDigest: digest('sha256'),
    ...changes,
  }
  return {
    progress,
    path: downloadPackage(request, step => progress.push(step), { folder: folder.at(), ...limits }),
  }
}

test.each([['sha256'], ['md5']])('a package with the expected %s arrives whole', async algorithm => {
  const { path, progress } = download({ expectedDigest: digest(algorithm).toUpperCase() })
  expect(readFileSync(await path).equals(PACKAGE)).toBe(true)
  expect(progress[0]).toMatchObject({ transferred: 0, total: PACKAGE.length, percent: 0 })
  expect(progress.at(-1)).toMatchObject({ transferred: PACKAGE.length, percent: 100 })
})

test.each([
  [1000, 'smaller than it is', {}],
  [600_000, 'larger than others may be', { largestBytes: 1000 }],
])(
  'a package that was announced with %i bytes, %s, arrives all the same',
  async (expectedSize, _, limits) => {
    expect(readFileSync(await download({ expectedSize }, limits).path).equals(PACKAGE)).toBe(true)
  },
)

test.each<[string, RequestListener]>([
  ['tells no length', (_, response) => response.write(PACKAGE, () => response.end())],
  [
    'compresses the package',
    (_, response) => response.setHeader('Content-Encoding', 'gzip').end(gzipSync(PACKAGE)),
  ],
])('the expected size counts when the server %s', async (_what, listener) => {
  answer = listener
  const { path, progress } = download()
  await path
  expect(progress.at(-1)).toMatchObject({ total: 600_000, percent: 50 })
  expect(readFileSync(await download({ expectedSize: 0 }).path).equals(PACKAGE)).toBe(true)
})

const endless: RequestListener = (_, response) => {
  const send = () => {
    while (!response.destroyed && response.write(PACKAGE));
  }
  response.on('drain', send)
  send()
}

test.each<[string, RequestListener, string]>([
  ['another package', (_, response) => response.end('evil'), 'digest'],
  ['a page that tells of an error', (_, response) => response.writeHead(404).end('?'), 'status 404'],
  [
    'a connection that breaks off',
    (_, response) => response.write(PACKAGE, () => response.destroy()),
    'terminated',
  ],
  ['a package that never ends', endless, 'larger than 900000 bytes'],
  ['silence from the start', () => undefined, 'DOWNLOAD_TIMEOUT'],
  ['silence in the middle', (_, response) => void response.write(PACKAGE), 'DOWNLOAD_TIMEOUT'],
])('%s leaves the package of an earlier download, and nothing else', async (_what, listener, complaint) => {
  const earlier = await download().path
  answer = listener
  // Only a server that falls silent has to be waited for.
  const limits = complaint === 'DOWNLOAD_TIMEOUT' ? { stallMs: 200 } : { largestBytes: 900_000 }
  await expect(download({}, limits).path).rejects.toThrow(complaint)
  expect(readdirSync(folder.at())).toEqual([basename(dirname(earlier))])
  expect(readFileSync(earlier).equals(PACKAGE)).toBe(true)
})

test('a package of unknown size that never ends doesn’t fill the disk', async () => {
  answer = endless
  const { path } = download({ expectedSize: 0 }, { largestBytes: 900_000 })
  await expect(path).rejects.toThrow('larger than 900000 bytes')
  expect(readdirSync(folder.at())).toEqual([])
})

test('a new package takes the place of the earlier one, whoever owns a file of that name beside it', async () => {
  folder.write('Kelvane.exe', 'another user’s')
  const earlier = await download().path
  const present = await download().path
  expect(readdirSync(folder.at())).toEqual(['Kelvane.exe', basename(dirname(present))])
  expect(present).not.toBe(earlier)
  expect(folder.read('Kelvane.exe')).toBe('another user’s')
})

test('a package from which the application runs stays', async () => {
  const running = await download().path
  vi.stubEnv('APPIMAGE', running)
  vi.stubEnv('APPDIR', dirname(process.execPath))
  await download().path
  vi.unstubAllEnvs()
  expect(readFileSync(running).equals(PACKAGE)).toBe(true)
})

test.each([
  [{ filename: '../Kelvane.exe' }, 'file name'],
  [{ filename: 'C:\\Kelvane.exe' }, 'file name'],
  [{ filename: '..' }, 'file name'],
  [{ filename: '' }, 'file name'],
  [{ filename: 'Kelvane\0.exe' }, 'file name'],
  [{ expectedDigest: '' }, 'digest'],
  [{ expectedDigest: digest('sha1') }, 'digest'],
])('%j is refused before anything is fetched', async (changes, complaint) => {
  await expect(download(changes).path).rejects.toThrow(complaint)
  expect(requests).toBe(0)
})

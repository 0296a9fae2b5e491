/*
 * Runs the downloader against a local HTTP server whose replies are scripted per test. A test
 * queues its replies in `answers`; the server takes one for each request and notes the requested
 * range in `asked`, so a test can check both the saved bytes and whether a retry went on or began
 * anew. Broken connections are staged by waiting until the part file has grown to a known size,
 * then destroying the response.
 */
import { app } from 'electron'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { downloadUrlToFile, type RefusedDownloadError } from './resumable-download'

type Answer = (response: ServerResponse, request: IncomingMessage) => void

/**
 * 100 bytes against 120, with no character in common: a changed file shows in the announced total,
 * and a mixture of both would show in the content.
 */
const FILE = Buffer.from('0123456789'.repeat(10))
const OTHER_FILE = Buffer.from('abcdefghij'.repeat(12))

/** The server's answers to the requests in turn; after the last one it sends the whole file. */
let answers: Answer[] = []
/** The range that each request asked for. */
let asked: (string | undefined)[] = []
const server = createServer((request, response) => {
  asked.push(request.headers.range)
  const answer = answers.shift() ?? send(FILE)
  answer(response, request)
})
const folder = mkdtempSync(join(tmpdir(), 'download-'))
let destPath = ''
let tests = 0

// Port 0 lets the system choose a free port, so `address` works only once this has finished.
beforeAll(async () => {
  await app.whenReady()
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
})
// The downloader remembers part files by path for as long as the process runs, so a new path per
// test keeps one test from continuing another's part.
beforeEach(() => {
  answers = []
  asked = []
  destPath = join(folder, `${tests++}.wav`)
})
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

const address = (path = '/a') => `http://cloud.kelvane.test:${(server.address() as AddressInfo).port}${path}`
const download = (path?: string) => downloadUrlToFile({ url: address(path), destPath })

/** Waits until the client has read so many bytes: a broken connection may lose those that it hasn't read yet. */
async function hasArrived(bytes: number): Promise<void> {
  const part = `${destPath}.part`
  while (!existsSync(part) || statSync(part).size < bytes)
    await new Promise(resolve => setTimeout(resolve, 5))
}

/** Answers like a server that knows ranges. The connection can break after some bytes. */
const send =
  (file: Buffer, { breaksAfter = Infinity, claims = '', knowsRanges = true } = {}): Answer =>
  (response, { headers }) => {
    // "bytes=40-" gives 40; a request without a range gives 0, and so does any request when
    // `knowsRanges` is off, which leads to a 200 with the whole file.
    const start = knowsRanges ? Number(/^bytes=(\d+)-$/.exec(headers.range ?? '')?.[1] ?? 0) : 0
    if (start >= file.length)
      return response.writeHead(416, { 'Content-Range': `bytes */${file.length}` }).end()
    // `claims` falsifies the header alone; the bytes sent still begin at `start`.
    const range = claims || `bytes ${start}-${file.length - 1}/${file.length}`
    response.writeHead(start ? 206 : 200, {
      'Content-Length': file.length - start,
      ...(start && { 'Content-Range': range }),
    })
    const bytes = file.subarray(start, start + breaksAfter)
    // With `breaksAfter` 40 and no range, 40 of 100 bytes are written, and the connection is
    // destroyed once the part file holds them. Content-Length has announced all 100, so the client
    // can notice the loss.
    if (bytes.length + start === file.length) response.end(bytes)
    else response.write(bytes, () => void hasArrived(start + breaksAfter).then(() => response.destroy()))
  }

const broken = send(FILE, { breaksAfter: 40 })

/** Answers like a server that compresses everything, with the file's first 40 bytes by themselves. */
const compress =
  ({ breaks = false } = {}): Answer =>
  response => {
    // Two complete gzip members, so the first one unpacks to exactly 40 bytes even if the second
    // never comes.
    const begin = gzipSync(FILE.subarray(0, 40))
    const rest = gzipSync(FILE.subarray(40))
    response.writeHead(200, { 'Content-Encoding': 'gzip', 'Content-Length': begin.length + rest.length })
    if (breaks) response.write(begin, () => void hasArrived(40).then(() => response.destroy()))
    else response.end(Buffer.concat([begin, rest]))
  }

/**
 * The range is just the one asked for after 40 bytes, so the compression is the sole reason to
 * reject this reply.
 */
const compressRest: Answer = response =>
  response
    .writeHead(206, { 'Content-Encoding': 'gzip', 'Content-Range': 'bytes 40-99/100' })
    .end(gzipSync(FILE.subarray(40)))

// Columns: name, scripted replies, expected ranges, expected file. A rejected 206 or 416 costs a
// third request, because the part is deleted and the next attempt asks without a range. A 200
// needs just two, since its body overwrites the part at once.
test.each<[string, Answer[], (string | undefined)[], Buffer]>([
  ['goes on where the connection broke', [broken], [undefined, 'bytes=40-'], FILE],
  [
    'begins anew when the server knows no ranges',
    [broken, send(FILE, { knowsRanges: false })],
    [undefined, 'bytes=40-'],
    FILE,
  ],
  [
    'begins anew when the server compresses the file',
    [compress({ breaks: true }), compress()],
    [undefined, undefined],
    FILE,
  ],
  [
    'begins anew when the server compresses the rest of the file',
    [broken, compressRest],
    [undefined, 'bytes=40-', undefined],
    FILE,
  ],
  [
    'begins anew when another range comes',
    [broken, send(FILE, { claims: 'bytes 0-99/100' })],
    [undefined, 'bytes=40-', undefined],
    FILE,
  ],
  [
    'begins anew when the file has changed',
    [broken, send(OTHER_FILE), send(OTHER_FILE)],
    [undefined, 'bytes=40-', undefined],
    OTHER_FILE,
  ],
  [
    'begins anew when the file has become shorter',
    [broken, send(FILE.subarray(0, 30)), send(OTHER_FILE)],
    [undefined, 'bytes=40-', undefined],
    OTHER_FILE,
  ],
])('a download %s', async (_what, given, ranges, whole) => {
  answers = given
  expect(await download()).toMatchObject({ bytesWritten: whole.length })
  expect(asked).toEqual(ranges)
  expect(readFileSync(destPath)).toEqual(whole)
  expect(existsSync(`${destPath}.part`)).toBe(false)
})

test('a later download continues its own part file, and never joins parts of two files', async () => {
  const breakOff = async (path: string) => {
    // Leaves a 40-byte part behind: the first reply breaks, and the dropped connections outlast
    // the downloader's five attempts. Unused replies are cleared afterwards.
    answers = [
      broken,
      ...Array.from({ length: 8 }, () => (response: ServerResponse) => void response.destroy()),
    ]
    await expect(download(path)).rejects.toThrow('fetch failed')
    answers = []
    asked = []
  }
  // The query isn't part of the remembered address, so a new ticket still continues the same part.
  await breakOff('/a?ticket=1')
  await download('/a?ticket=2')
  expect(asked).toEqual(['bytes=40-'])

  await breakOff('/a')
  answers = [send(OTHER_FILE)]
  await download('/b')
  expect(asked).toEqual([undefined])
  expect(readFileSync(destPath)).toEqual(OTHER_FILE)

  // The finished download above has removed the record of this part's origin, so the leftover is
  // deleted instead of continued.
  writeFileSync(`${destPath}.part`, 'left by somebody')
  await download()
  expect(readFileSync(destPath)).toEqual(FILE)
})

test('a whole file that could not take its place is moved there later without being sent again', async () => {
  // A folder at the destination makes the final move fail while the part is already whole. The
  // next call asks from byte 100, gets a 416 with total 100, and moves the part without receiving
  // a body.
  mkdirSync(destPath)
  await expect(download()).rejects.toThrow('rename')
  rmdirSync(destPath)
  expect(await download()).toEqual({ bytesWritten: FILE.length, statusCode: 416 })
  expect(readFileSync(destPath)).toEqual(FILE)
})

test.skipIf(!existsSync('/dev/full'))('on a full disk nothing is left behind', async () => {
  const part = `${destPath}.part`
  // This failed download is needed first: it leaves a record of the part's origin. Without one,
  // the next call would delete the link to /dev/full before writing through it.
  answers = [
    broken,
    ...Array.from({ length: 8 }, () => (response: ServerResponse) => void response.destroy()),
  ]
  await expect(download()).rejects.toThrow('fetch failed')
  rmSync(part)
  symlinkSync('/dev/full', part)
  answers = []
  await expect(download()).rejects.toThrow('ENOSPC')
  expect(readdirSync(folder)).not.toContain(basename(part))
})

test('a message in place of the file is raised with its code, and the earlier file stays', async () => {
  writeFileSync(destPath, 'earlier')
  answers = [
    response =>
      response
        .writeHead(200, { 'Content-Type': 'application/json; charset=utf-8' })
        .end('{"code":7103,"message":"No recording"}'),
  ]
  await expect(download()).rejects.toMatchObject({
    message: 'No recording',
    code: 7103,
  } satisfies Partial<RefusedDownloadError>)
  expect(readFileSync(destPath, 'utf8')).toBe('earlier')
  expect(existsSync(`${destPath}.part`)).toBe(false)
})

// The first row is refused for its content type, the others for their first bytes, with whitespace
// allowed before the tag and after the brace.
test.each([
  ['text/html; charset=utf-8', 'Please sign in'],
  ['audio/wav', '<!DOCTYPE html><title>502</title>'],
  ['application/octet-stream', '\n<html><body>Busy</body></html>'],
  ['audio/wav', '{"status":"busy"}'],
  ['audio/wav', '{\n  "status": "busy"\n}'],
])('a page in place of the file costs nothing: %s, %j', async (type, page) => {
  writeFileSync(destPath, 'earlier')
  // The page answers the retry that asked for byte 40. It comes with status 200, which would
  // overwrite the part, so it must be recognized before the part is opened; the next call then
  // still continues at 40.
  answers = [broken, response => response.writeHead(200, { 'Content-Type': type }).end(page)]
  await expect(download()).rejects.toThrow('Download failed with status 200')
  expect(readFileSync(destPath, 'utf8')).toBe('earlier')
  asked = []
  await download()
  expect(asked).toEqual(['bytes=40-'])
  expect(readFileSync(destPath)).toEqual(FILE)
})

test('a download can’t reach this machine, and no second one can write to the same file', async () => {
  const redirect =
    (location: string): Answer =>
    response =>
      response.writeHead(302, { location }).end()
  answers = [redirect('http://192.168.0.1/')]
  await expect(download()).rejects.toThrow('blocked redirect hostname')
  // Eight redirects are allowed; the ninth raises the error.
  answers = Array.from({ length: 9 }, () => redirect('/a'))
  await expect(download()).rejects.toThrow('too many redirects')
  await expect(downloadUrlToFile({ url: 'http://127.0.0.1/', destPath })).rejects.toThrow('Blocked hostname')

  // Not awaited yet: the call claims its destination before its first pause, so the second call
  // finds it taken.
  const first = download()
  await expect(download()).rejects.toThrow('being downloaded already')
  await first
})

import { mkdirSync } from 'node:fs'
import { createServer, get } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  getPackagedRendererLocalOrigin,
  startPackagedRendererLocalServer,
  stopPackagedRendererLocalServer,
} from './packaged-renderer-local-server'
import { useTestFolder } from './test-folder'

const dist = useTestFolder()
let remembered: unknown
let cleared: string[]

const start = () =>
  startPackagedRendererLocalServer(dist.at(), {
    readPort: async () => remembered,
    savePort: async port => void (remembered = port),
    clearLocalStorage: async origin => void cleared.push(origin),
  })

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  dist.write('index.html', '<p>start</p>')
  remembered = 0
  cleared = []
})

afterEach(() => {
  stopPackagedRendererLocalServer()
  vi.restoreAllMocks()
})

test('the same port serves the pages at every start, with their storage untouched', async () => {
  await start()
  const origin = getPackagedRendererLocalOrigin()
  expect(origin).toBe(`http://127.0.0.1:${String(remembered)}`)
  expect(cleared).toEqual([origin])

  stopPackagedRendererLocalServer()
  expect(getPackagedRendererLocalOrigin()).toBeNull()
  await start()
  expect(getPackagedRendererLocalOrigin()).toBe(origin)
  expect(cleared).toHaveLength(1)
})

test('a port that another program took is replaced, and the new one remembered', async () => {
  const stranger = createServer().listen(0, '127.0.0.1')
  await new Promise(resolve => stranger.once('listening', resolve))
  const taken = (stranger.address() as AddressInfo).port
  remembered = taken
  await start()
  stranger.close()
  expect(remembered).not.toBe(taken)
  expect(cleared).toEqual([`http://127.0.0.1:${String(remembered)}`])
})

test('serves the files of the bundle and nothing else', async () => {
  dist.write('A.PNG', 'image')
  mkdirSync(dist.at('folder'))
  await start()
  const answers = await Promise.all(
    ['/', '/A.PNG', '/none', '/folder', '/..%2fsecret', '/%5c..%5csecret', '/%zz'].map(ask),
  )
  expect(answers).toEqual([
    '200 text/html; charset=utf-8',
    '200 image/png',
    '404',
    '500',
    '403',
    '403',
    '400',
  ])
})

/** Not `fetch`, which tidies the path before it asks. */
function ask(path: string): Promise<string> {
  const port = Number(getPackagedRendererLocalOrigin()?.split(':').at(-1))
  return new Promise((resolve, reject) => {
    get({ host: '127.0.0.1', port, path }, answer => {
      answer.resume()
      resolve([answer.statusCode, answer.headers['content-type']].filter(Boolean).join(' '))
    }).on('error', reject)
  })
}

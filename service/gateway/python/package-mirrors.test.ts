/*
 * Checks when downloads go to mirrors, against a local server that counts the requests it gets.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { shouldOptimizeNetwork } from './package-mirrors'

/**
 * The status that the server answers with; 0 leaves the request open until the client gives up.
 */
let status = 204
let asked = 0
const host = createServer((_request, response) => {
  asked++
  // A host behind a wall that swallows what is sent to it never answers.
  if (status) response.writeHead(status).end('something')
})
let address = ''
beforeAll(async () => {
  await new Promise<void>(resolve => host.listen(0, '127.0.0.1', resolve))
  address = `http://127.0.0.1:${(host.address() as AddressInfo).port}`
})
// Requests left unanswered would otherwise keep the server from closing.
afterAll(() => host.close().closeAllConnections())

test.each([
  ['zh-CN', 'Europe/Berlin', 204, false],
  ['en', 'Europe/Berlin', 500, true],
  ['en', 'Europe/Berlin', 0, true],
  ['zh-CN', '', 'nobody', true],
  ['en', 'Asia/Shanghai', 'nobody', true],
] as const)('%s in "%s" while the host answers %s: mirrors %s', async (locale, zone, answer, expected) => {
  asked = 0
  // "nobody" becomes NaN and then 0. In those cases locale or time zone must decide without a
  // request.
  status = Number(answer) || 0
  expect(await shouldOptimizeNetwork(locale, zone, address)).toBe(expected)
  expect(asked).toBe(answer === 'nobody' ? 0 : 1)
})

import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { sendChatWithMedia } from './chat-with-media'

const folder = mkdtempSync(join(tmpdir(), 'chat-'))
afterAll(() => rmSync(folder, { recursive: true }))
const picture = { filePath: join(folder, 'a.png'), mimeType: 'image/png', fileName: 'a.png' }
const missing = { filePath: '/gone/b.pdf', mimeType: 'application/pdf', fileName: 'b.pdf' }
writeFileSync(picture.filePath, 'picture')

const rpc = vi.fn<(method: string, params?: unknown, timeoutMs?: number) => Promise<unknown>>()
const send = (message: object, gap: '\n' | '\n\n' = '\n') =>
  sendChatWithMedia({ rpc }, { sessionKey: 's', ...message }, gap)

test('a picture travels in the message, any other file as its path', async () => {
  rpc.mockResolvedValue({ runId: 'r' })
  expect(await send({ message: 'Look', media: [picture, missing], idempotencyKey: 'k' })).toEqual({
    runId: 'r',
  })
  const references = `[media attached: ${picture.filePath} (image/png) | ${picture.filePath}]
[media attached: /gone/b.pdf (application/pdf) | /gone/b.pdf]`
  const attachments = [{ content: 'cGljdHVyZQ==', mimeType: 'image/png', fileName: 'a.png' }]
  expect(rpc).toHaveBeenLastCalledWith(
    'chat.send',
    { sessionKey: 's', message: `Look\n${references}`, deliver: false, idempotencyKey: 'k', attachments },
    120_000,
  )
  await send({ message: '', media: [missing], timeoutMs: 300_000.5 }, '\n\n')
  expect(rpc.mock.lastCall?.slice(1)).toMatchObject([
    { message: '[media attached: /gone/b.pdf (application/pdf) | /gone/b.pdf]', timeoutMs: 300_000 },
    300_000,
  ])
})

test.each([
  ['/gone/a.png', 'ENOENT'],
  ['/dev/zero', 'Not a file'],
])('nothing is sent when the picture %s can’t be read', async (filePath, error) => {
  rpc.mockClear()
  await expect(send({ media: [{ ...picture, filePath }] })).rejects.toThrow(error)
  expect(rpc).not.toHaveBeenCalled()
})

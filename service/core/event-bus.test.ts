import { once } from 'node:events'
import { PassThrough } from 'node:stream'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { HostEventBus } from './event-bus'

test('every open stream gets each event as one frame, until it closes', async () => {
  const bus = new HostEventBus()
  const [broken, leaving, staying] = [new PassThrough(), new PassThrough(), new PassThrough()]
  broken.write = () => {
    throw new Error('gone')
  }
  for (const client of [broken, leaving, staying]) bus.addSseClient(client)

  bus.emit('gateway:error', { message: 'two\nlines' })
  leaving.destroy()
  await once(leaving, 'close')
  bus.emit('gateway:exit', undefined)
  expect([...bus.clients]).toEqual([staying])

  bus.closeAll()
  expect(await text(staying)).toBe(
    'event: gateway:error\ndata: {"message":"two\\nlines"}\n\nevent: gateway:exit\ndata: null\n\n',
  )
  expect(staying.writableEnded).toBe(true)
})

test('a stream whose reader has stopped is closed', async () => {
  const bus = new HostEventBus()
  const stopped = new PassThrough()
  bus.addSseClient(stopped)
  for (let megabyte = 0; megabyte < 3; megabyte++) bus.emit('chat', 'x'.repeat(1024 * 1024))
  expect(stopped.destroyed).toBe(false)
  for (let megabyte = 0; megabyte < 3; megabyte++) bus.emit('chat', 'x'.repeat(1024 * 1024))
  await once(stopped, 'close')
  expect(bus.clients.size).toBe(0)
})

test('an event of any size reaches a reader that keeps up, and so does the next one', async () => {
  const bus = new HostEventBus()
  const reading = new PassThrough()
  bus.addSseClient(reading)
  const heard = text(reading)
  bus.emit('chat', 'x'.repeat(5 * 1024 * 1024))
  bus.emit('chat', 'end')
  bus.closeAll()
  expect(await heard).toMatch(/x"\n\nevent: chat\ndata: "end"\n\n$/)
})

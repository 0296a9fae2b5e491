/*
 * Checks how a cloud connection reads a refusal, confirms delivery and notices a stall, using
 * plain event targets as sockets and a clock moved by hand.
 */
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { connectToCloud, readRefusal } from './cloud-connection'

// A code may be a string or a number. In "12001" the digits 2001 don't stand alone, so it is no
// refusal.
test.each([
  ['{"code":"2001"}', { code: 2001, message: 'device_token 为空或无效' }],
  ['{"code":2003,"message":"not yours"}', { code: 2003, message: 'not yours' }],
  ['{"code":1011,"message":"restarting"}', undefined],
  ['device token invalid', { code: 2001, message: 'device_token 为空或无效' }],
  ['设备无权限', { code: 2003, message: '设备无权限访问该会话' }],
  ['error 12001', undefined],
  ['', undefined],
])('a close with the reason %j', (reason, refusal) => expect(readRefusal(reason)).toEqual(refusal))

/** States of a socket. */
const [OPEN, CLOSING] = [1, 2]
test.each([
  ['when the cloud answers its end', OPEN, true, true],
  ['not when it has died', OPEN, false, false],
  ['not when the cloud was ending it', CLOSING, true, false],
])('a connection has delivered all that was sent %s', (_, readyState, wasClean, expected) => {
  // `close` does nothing here, so the test itself sends the close event.
  const socket = Object.assign(new EventTarget(), { OPEN, readyState, close: () => undefined })
  const connection = connectToCloud('/client', {}, {}, () => socket as unknown as WebSocket)
  connection.close()
  socket.dispatchEvent(Object.assign(new Event('close'), { wasClean }))
  expect(connection.isDelivered()).toBe(expected)
})

test('a connection on which nothing leaves any more is lost, a slow one isn’t', () => {
  const socket = Object.assign(new EventTarget(), {
    OPEN: 1,
    readyState: 1,
    bufferedAmount: 0,
    // Each send adds 10 bytes that never leave by themselves.
    send: () => (socket.bufferedAmount += 10),
    close: () => undefined,
  })
  let now = 0
  const heard: string[] = []
  const connection = connectToCloud(
    '/client',
    {},
    { onLost: () => heard.push(`lost at ${now / 1000} s`) },
    () => socket as unknown as WebSocket,
    () => now,
  )
  const sendFor = (seconds: number) => {
    for (const end = now + seconds * 1000; now < end; now += 100) connection.send('x')
  }
  sendFor(4)
  // The buffer shrinks at 4 s, which restarts the 5 s wait.
  socket.bufferedAmount -= 5
  sendFor(4)
  expect(heard).toEqual([])
  sendFor(4)
  // From 4 s on nothing leaves, so the send at 9 s reports the loss, once; later sends find it
  // closed.
  expect(heard).toEqual(['lost at 9 s'])
})

/*
 * Keeps a set of chat conversations going against a running application and compares how late
 * their events arrive at the beginning and at the end. The page and an event stream each collect
 * delays, as the difference between now and the timestamp in the message. The stream's reader also
 * keeps up the load, since it sends the next message whenever an answer is complete. Meanwhile a
 * raw connection to the same events is left unread, and must have been closed by the end.
 */
import { connect } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { callHostApi, HOST_API, startGateway } from '../e2e/host-api'
import { withApplication } from './application'
import { median } from './figures'
import { report } from './report'

const SECONDS = 60
/** Answers that come at the same time; each brings a word every 30 ms. */
const CONVERSATIONS = 33

interface ChatEvent {
  message: { state: string; sessionKey: string; message?: { timestamp: number } }
}

/** A thousand chat events a second reach the page and an event stream, while another stream's reader has stopped. */
export default () => withApplication(gatewayEvents)

async function gatewayEvents(application: Application): Promise<void> {
  const page = await application.start()
  await startGateway()

  const stopped = connect(13210, '127.0.0.1')
  stopped.write('GET /api/events HTTP/1.1\r\nHost: 127.0.0.1:13210\r\n\r\n')
  // Nothing is read from here on, so the socket's buffers fill up and further events pile up on
  // the sender's side.
  stopped.pause()
  let isCutOff = false
  // Without an error listener, a reset connection would end the whole benchmark as an uncaught
  // exception.
  stopped.on('error', () => (isCutOff = true)).on('close', () => (isCutOff = true))

  const streamDelays: number[] = []
  const reading = new AbortController()
  void readDelays(streamDelays, reading.signal)
  await page.evaluate(() => {
    const delays: number[] = []
    // The array hangs on `window` so that the later `evaluate` can fetch what this listener has
    // gathered.
    Object.assign(window, { delays })
    window.bridge.ipc.on('gateway:chat-message', event => {
      const timestamp = (event as ChatEvent).message.message?.timestamp
      if (timestamp) delays.push(Date.now() - timestamp)
    })
  })

  // One message starts each conversation; `readDelays` sends all the later ones. With a word every
  // 30 ms, 33 conversations make about 33 × 33 = 1100 events a second.
  for (let conversation = 0; conversation < CONVERSATIONS; conversation++)
    await say(`agent:main:${conversation}`)
  await sleep(SECONDS * 1000)
  const pageDelays = await page.evaluate(() => (window as unknown as { delays: number[] }).delays)
  reading.abort()
  // A closed connection is noticed only by reading from it.
  stopped.resume()
  await sleep(1000)

  for (const [who, delays] of Object.entries({ 'the page': pageDelays, 'the stream': streamDelays })) {
    // With 60,000 delays, the medians of the first 6000 and the last 6000 are compared. A delay
    // that grows with time shows up as a gap between them.
    const tenth = Math.floor(delays.length / 10)
    console.log(`${Math.round(delays.length / SECONDS)} events a second reach ${who}`)
    const [first, last] = [median(delays.slice(0, tenth)), median(delays.slice(-tenth))]
    report(`  their delay at the end`, last, ['at the beginning', first], 50)
  }
  console.log(`The stream whose reader had stopped ${isCutOff ? 'was closed' : 'IS OPEN'}`)
  if (!isCutOff) process.exitCode = 1
}

const say = (sessionKey: string) =>
  callHostApi('POST', 'chat/send-with-media', { sessionKey, message: 'and one word more '.repeat(25) })

/** Notes when each event arrives, and answers every complete message, so that the conversations go on. */
async function readDelays(delays: number[], signal: AbortSignal): Promise<void> {
  const response = await fetch(`${HOST_API}/events`, { signal })
  let rest = ''
  const decoder = new TextDecoder()
  try {
    for await (const chunk of response.body ?? []) {
      // A chunk can end inside an event or a character. The decoder keeps the split character, and
      // the last piece, which is empty after a complete event, waits in `rest` for the next chunk.
      const frames = (rest + decoder.decode(chunk as Uint8Array, { stream: true })).split('\n\n')
      rest = frames.pop() ?? ''
      for (const frame of frames) {
        if (!frame.startsWith('event: gateway:chat-message')) continue
        const event = JSON.parse(frame.slice(frame.indexOf('data: ') + 6)) as ChatEvent
        if (event.message.message) delays.push(Date.now() - event.message.message.timestamp)
        if (event.message.state === 'final') await say(event.message.sessionKey)
      }
    }
  } catch (error) {
    // The abort at the end of the measurement also ends the loop with an error, and only that one
    // is expected.
    if (!signal.aborted) throw error
  }
}

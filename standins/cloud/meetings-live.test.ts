import { afterEach, beforeEach, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { SAMPLE_ACCOUNT } from './accounts'
import { holdJobs } from './meetings-jobs'
import { rotterdamPilot } from './sample-meetings/rotterdam-pilot'
import { startCloud, type Cloud } from './server'
import { speak } from './speech'

const TOKEN = 'a-token'
let cloud: Cloud
beforeEach(async () => {
  cloud = await startCloud({ port: 0 })
  const { accounts, devices, meetings } = cloud.state
  accounts.sessions.set(TOKEN, SAMPLE_ACCOUNT.email)
  const kit = {
    deviceId: 'SN1',
    deviceSn: 'SN1',
    productId: 'P1',
    deviceType: 'ipc',
    deviceName: 'Kit',
    deviceToken: 'kit-token',
  } as const
  devices.bound.set(accounts.accounts.get(SAMPLE_ACCOUNT.email)?.userId ?? '', [kit])
  meetings.all.clear()
  meetings.jobMs = 30
})
afterEach(() => cloud.close())

type Message = Record<string, unknown> & { type: string; data: Record<string, string> }

/** A socket with what it has received so far. */
function connect(path: string) {
  const socket = new WebSocket(`${cloud.url.replace('http', 'ws')}/halvik-fennaro/${path}`)
  const received: Message[] = []
  socket.on('message', (data: Buffer) => received.push(JSON.parse(data.toString()) as Message))
  const closed = new Promise<string>(resolve =>
    socket.once('close', (_, reason) => resolve(reason.toString())),
  )
  return {
    received,
    closed,
    opened: new Promise(resolve => socket.once('open', resolve)),
    say: (command: object | Uint8Array) =>
      socket.send(command instanceof Uint8Array ? command : JSON.stringify(command)),
    /** Waits for a message of this type and takes it out of `received`. */
    async hears(type: string): Promise<Message> {
      await expect.poll(() => received.some(message => message.type === type)).toBe(true)
      const [message] = received.splice(
        received.findIndex(message => message.type === type),
        1,
      )
      return message as Message
    },
  }
}

const connectRecorder = async () => {
  const recorder = connect('client?device_token=kit-token&device_sn=SN1&product_id=P1')
  await recorder.opened
  return recorder
}

test('what is said comes as live lines, and is in the meeting afterwards', async () => {
  const recorder = await connectRecorder()
  recorder.say({ action: 'create_session', sessionName: 'Stand-up', language: 'en' })
  const { sessionId = '' } = (await recorder.hears('session_created')).data
  recorder.say({ action: 'start_recording', audioFormat: 'pcm' })
  await recorder.hears('recording_started')
  const listener = connect(`voice-processing?access_token=${TOKEN}&sessionId=${sessionId}&device_sn=SN1`)
  await listener.hears('connected')
  listener.say({ action: 'subscribe_translation', sid: sessionId, fromlan: 'en', tolan: 'zh' })
  await expect.poll(() => [...(cloud.state.live.get(sessionId)?.listeners.values() ?? [])][0]).toHaveLength(1)

  const silence = new Uint8Array(32_000)
  recorder.say(silence)
  const said = rotterdamPilot.lines.slice(0, 2)
  const speech = said.map(({ text, speaker }) => ({ text: text.en ?? '', language: 'en', speaker }))
  let bytes = silence.length
  for await (const samples of speak(speech))
    for (const part of [new Uint8Array(samples.buffer), silence]) {
      recorder.say(part)
      bytes += part.length
    }
  recorder.say({ action: 'stop_recording' })
  await recorder.hears('recording_stopped')

  const lines = listener.received.filter(({ type }) => type === 'translation_result')
  expect(lines[0]?.data).toMatchObject({ errCode: '1', spkid: '1' })
  expect(
    lines.filter(({ data }) => data.errCode === '0').map(({ data }) => [data.result, data.trans]),
  ).toEqual(said.map(({ text }) => [text.en, text.zh]))

  const ask = (path: string) =>
    fetch(`${cloud.url}/halvik-fennaro/api/${path}`, { headers: { access_token: TOKEN } })
  await expect
    .poll(async () => (await ask(`sessions/${sessionId}`)).json())
    .toMatchObject({
      data: { status: 'COMPLETED', languageCode: 'en', asr: { processStatus: 'COMPLETED' } },
    })
  expect((await (await ask(`recordings/${sessionId}/download`)).arrayBuffer()).byteLength).toBe(44 + bytes)
  expect((await (await ask(`recordings/${sessionId}/play/raw`)).arrayBuffer()).byteLength).toBe(bytes)
}, 30_000)

test('a meeting goes on after its connection was lost, and is transcribed in the language that is ordered', async () => {
  cloud.state.meetings.jobMs = 2000
  const transcribe = holdJobs(cloud.state.meetings)
  const first = await connectRecorder()
  first.say({ action: 'create_session', sessionName: 'Stand-up', language: 'en' })
  const { sessionId = '' } = (await first.hears('session_created')).data
  first.say({ action: 'start_recording', audioFormat: 'pcm' })
  await first.hears('recording_started')
  first.say(new Uint8Array(3200))
  await expect.poll(() => [...cloud.state.live.values()][0]?.speech.position).toBe(100)
  await fetch(`${cloud.url}/control/sockets`, { method: 'POST', body: '{"match": "client"}' })
  await first.closed

  const second = await connectRecorder()
  second.say({ action: 'bind_session', sessionId })
  await second.hears('session_bound')
  second.say({ action: 'start_recording', audioFormat: 'pcm' })
  second.say(new Uint8Array(3200))
  const listener = connect(`voice-processing?access_token=${TOKEN}&sessionId=${sessionId}&device_sn=SN1`)
  await listener.hears('connected')
  listener.say({ action: 'subscribe_asr', language: 'it' })
  await expect.poll(() => [...(cloud.state.live.get(sessionId)?.listeners.values() ?? [])][0]).toHaveLength(1)
  second.say({ action: 'stop_recording' })
  await second.hears('recording_stopped')
  const meeting = cloud.state.meetings.all.get(sessionId)
  expect(meeting).toMatchObject({ seconds: 0.2, isRecording: false, transcript: { status: 'NOT_STARTED' } })
  const orderTranscript = async () => {
    const address = `${cloud.url}/halvik-fennaro/api/sessions/${sessionId}/asr`
    const order = { method: 'POST', headers: { access_token: TOKEN }, body: '{"languageCode": "nl"}' }
    const reply = await fetch(address, order)
    return ((await reply.json()) as { code: number }).code
  }
  expect(await orderTranscript()).toBe(4003)
  cloud.state.meetings.jobMs = 0
  await expect.poll(orderTranscript, { timeout: 5000 }).toBe(0)
  transcribe()
  await expect
    .poll(() => meeting?.transcript)
    .toMatchObject({ status: 'COMPLETED', language: 'nl', redone: 0 })
})

test('a recorder without a valid kit is refused, and tests can make commands fail', async () => {
  expect(await connect('client?device_token=guessed&device_sn=SN1').closed).toContain('2001')
  expect(await connect('client?device_token=kit-token&device_sn=').closed).toContain('1001')
  cloud.control.faults.push({ match: 'SOCKET /halvik-fennaro/client', code: 2003 })
  expect(await connect('client?device_token=kit-token&device_sn=SN1').closed).toContain('2003')

  const recorder = await connectRecorder()
  cloud.control.faults.push({
    match: 'client create_session',
    code: 1004,
    retryable: true,
    retryAfterMs: 250,
  })
  recorder.say({ action: 'create_session' })
  expect(await recorder.hears('error')).toMatchObject({ code: 1004, retryable: true, retryAfterMs: 250 })
})

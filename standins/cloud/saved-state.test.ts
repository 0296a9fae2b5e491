import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { SAMPLE_ACCOUNT } from './accounts'
import { meetingNamed } from './meetings'
import { startCloud, type Cloud } from './server'

const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
const file = join(folder, 'state')
const start = () => startCloud({ port: 0, file })
let cloud: Cloud
beforeEach(async () => (cloud = await start()))
afterEach(async () => {
  await cloud.close()
  rmSync(file)
})
afterAll(() => rmSync(folder, { recursive: true }))

async function ask(path: string, body?: object): Promise<unknown> {
  const reply = await fetch(`${cloud.url}/halvik-fennaro/api/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { access_token: 'a-token' },
    body: JSON.stringify(body),
  })
  return ((await reply.json()) as { data: unknown }).data
}

test('the next cloud knows the user, the kit and the meetings, and goes on with what was under way', async () => {
  const { accounts, devices, meetings } = cloud.state
  accounts.sessions.set('a-token', SAMPLE_ACCOUNT.email)
  const kit = { deviceSn: 'SN1', deviceToken: 'kit-token' } as never
  devices.bound.set(accounts.accounts.get(SAMPLE_ACCOUNT.email)?.userId ?? '', [kit])
  meetings.jobMs = 60_000

  const recorder = new WebSocket(
    `${cloud.url.replace('http', 'ws')}/halvik-fennaro/client?device_sn=SN1&device_token=kit-token`,
  )
  recorder.once('open', () => recorder.send('{"action": "create_session", "sessionName": "Stand-up"}'))
  recorder.on('message', (data: Buffer) => {
    const { type } = JSON.parse(data.toString()) as { type: string }
    if (type === 'session_created') recorder.send('{"action": "start_recording", "audioFormat": "pcm"}')
    if (type === 'recording_started') recorder.send(new Uint8Array(3200))
  })
  await expect.poll(() => [...cloud.state.live.values()][0]?.speech.position).toBe(100)
  const { id } = (await ask('meeting-workspace/conversations', { deviceSn: 'SN1' })) as { id: string }
  const sample = meetingNamed(meetings, 'Rotterdam').id
  const askAssistant = (question: string) =>
    ask(`meeting-workspace/conversations/${id}/ask`, {
      question,
      referenceGroups: [{ meetingIds: [sample] }],
    })
  await askAssistant('Who is Jonas?')
  await ask(`meeting-summary/${sample}/regenerate?languageCode=zh`, {})

  await cloud.close()
  cloud = await start()
  const meeting = meetingNamed(cloud.state.meetings, 'Stand-up')
  const finished = { status: 'COMPLETED', asr: { processStatus: 'COMPLETED' } }
  await expect.poll(() => ask(`sessions/${meeting.id}`), { timeout: 5000 }).toMatchObject(finished)
  expect(await ask(`meeting-summary/${sample}?languageCode=zh`)).toMatchObject({
    status: 'COMPLETED',
    summaryContent: expect.stringContaining('鹿特丹'),
  })
  const recording = await fetch(`${cloud.url}/halvik-fennaro/api/recordings/${meeting.id}/play/raw`, {
    headers: { access_token: 'a-token' },
  })
  expect((await recording.arrayBuffer()).byteLength).toBe(3200)
  expect([...cloud.state.devices.bound.values()]).toEqual([[kit]])
  expect(await ask(`meeting-workspace/conversations/${id}/messages`)).toMatchObject({
    messages: [{ role: 'user' }, { role: 'error' }],
  })
  cloud.control.faults.push({ match: '/ask', withoutRun: true })
  expect(await askAssistant('What was decided?')).toMatchObject({
    messages: [{ role: 'user' }, { content: expect.stringContaining('Dock 4 stays on paper') }],
  })
})

test('half an answer is forgotten, and the conversation says that there was trouble', async () => {
  cloud.state.accounts.sessions.set('a-token', SAMPLE_ACCOUNT.email)
  cloud.state.meetings.jobMs = 0
  const { id } = (await ask('meeting-workspace/conversations', { deviceSn: 'SN1' })) as { id: string }
  await ask(`meeting-workspace/conversations/${id}/ask`, { question: 'Plan my day' })
  const messages = () => cloud.state.workspace.conversations.get(id)?.messages.map(({ role }) => role)
  await expect.poll(messages).toEqual(['user', 'assistant'])
  await cloud.close()
  cloud = await start()
  expect(messages()).toEqual(['user', 'error'])
})

test('the state is written after a change, and not because the application looks for the network', async () => {
  await cloud.close()
  rmSync(file)
  vi.useFakeTimers({ toFake: ['setInterval'] })
  cloud = await start()
  const look = async (method: string) => {
    await fetch(cloud.url, { method })
    vi.advanceTimersByTime(2000)
    return existsSync(file)
  }
  expect([await look('HEAD'), await look('GET')]).toEqual([false, true])
  vi.useRealTimers()
})

test.skipIf(process.platform === 'win32')(
  'a cloud that is ended by a signal saves its state first',
  async () => {
    const endBy = async (signal: 'SIGTERM' | 'SIGINT' | 'SIGHUP') => {
      const its = join(folder, signal)
      const script = `
      import { startCloud } from './standins/cloud/server.ts'
      await startCloud({ port: 0, file: ${JSON.stringify(its)} })
      console.log('ready')`
      const other = spawn(process.execPath, ['--import', 'tsx', '--input-type', 'module', '--eval', script])
      await once(other.stdout, 'data')
      other.kill(signal)
      expect(await once(other, 'exit')).toEqual([null, signal])
      expect(existsSync(its)).toBe(true)
    }
    await Promise.all([endBy('SIGTERM'), endBy('SIGINT'), endBy('SIGHUP')])
  },
)

test('a file that nobody can read begins anew', async () => {
  await cloud.close()
  writeFileSync(file, 'half a fi')
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  cloud = await start()
  expect(warn).toHaveBeenCalledOnce()
  expect(meetingNamed(cloud.state.meetings, 'Rotterdam')).toBeDefined()
})

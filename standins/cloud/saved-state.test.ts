import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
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

test('the next cloud knows the user, the kit and the meetings; what was under way has ended', async () => {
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
  await ask(`meeting-workspace/conversations/${id}/ask`, { question: 'Who is Jonas?' })

  await cloud.close()
  cloud = await start()
  const meeting = meetingNamed(cloud.state.meetings, 'Stand-up')
  expect(await ask(`sessions/${meeting.id}`)).toMatchObject({
    status: 'COMPLETED',
    asr: { processStatus: 'FAILED' },
  })
  const recording = await fetch(`${cloud.url}/halvik-fennaro/api/recordings/${meeting.id}/play/raw`, {
    headers: { access_token: 'a-token' },
  })
  expect((await recording.arrayBuffer()).byteLength).toBe(3200)
  expect([...cloud.state.devices.bound.values()]).toEqual([[kit]])
  expect(await ask(`meeting-workspace/conversations/${id}/messages`)).toMatchObject({
    messages: [{ role: 'user' }, { role: 'error' }],
  })
})

test('a file that nobody can read begins anew', async () => {
  await cloud.close()
  writeFileSync(file, 'half a fi')
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  cloud = await start()
  expect(warn).toHaveBeenCalledOnce()
  expect(meetingNamed(cloud.state.meetings, 'Rotterdam')).toBeDefined()
})

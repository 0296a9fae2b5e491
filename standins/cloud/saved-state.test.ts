/*
 * Checks what one cloud leaves in its state file and what the next one makes of it. The tests
 * share one file in a temporary folder and the variable `cloud`: a test closes the running cloud,
 * starts another on the same file and assigns it, so that helpers and clean-up reach the new one.
 * Two tests run a cloud in a child process instead, because they are about how a process ends or
 * fails to write.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { SAMPLE_ACCOUNT } from './accounts'
import { meetingNamed } from './meetings'
import { startCloud, type Cloud } from './server'

const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
const file = join(folder, 'state')
/**
 * Port 0 lets the system choose a free port, so a cloud that is already running is not in the way.
 */
const start = () => startCloud({ port: 0, file })
let cloud: Cloud
beforeEach(async () => (cloud = await start()))
// Closing comes first, because it writes the file once more. That is also why `rmSync` finds a
// file after a test that has removed it.
afterEach(async () => {
  await cloud.close()
  rmSync(file)
})
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * A body makes it a POST. The token means something only after the test has put "a-token" into the
 * sessions.
 */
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
  // Sessions are saved with the accounts, so the same token still works at the next cloud.
  accounts.sessions.set('a-token', SAMPLE_ACCOUNT.email)
  const kit = { deviceSn: 'SN1', deviceToken: 'kit-token' } as never
  devices.bound.set(accounts.accounts.get(SAMPLE_ACCOUNT.email)?.userId ?? '', [kit])
  // A minute is long enough that the jobs are still under way when the cloud closes. `jobMs` isn't
  // saved, so the next cloud goes by its own value.
  meetings.jobMs = 60_000

  const recorder = new WebSocket(
    `${cloud.url.replace('http', 'ws')}/halvik-fennaro/client?device_sn=SN1&device_token=kit-token`,
  )
  recorder.once('open', () => recorder.send('{"action": "create_session", "sessionName": "Stand-up"}'))
  // Each step waits for the answer to the one before: session, recording, then the audio.
  recorder.on('message', (data: Buffer) => {
    const { type } = JSON.parse(data.toString()) as { type: string }
    if (type === 'session_created') recorder.send('{"action": "start_recording", "audioFormat": "pcm"}')
    if (type === 'recording_started') recorder.send(new Uint8Array(3200))
  })
  // Waits until the cloud has taken in the 3200 bytes. Closing earlier could lose them, and the
  // length is compared below.
  await expect.poll(() => [...cloud.state.live.values()][0]?.speech.position).toBe(100)
  const { id } = (await ask('meeting-workspace/conversations', { deviceSn: 'SN1' })) as { id: string }
  const sample = meetingNamed(meetings, 'Rotterdam').id
  const askAssistant = (question: string) =>
    ask(`meeting-workspace/conversations/${id}/ask`, {
      question,
      referenceGroups: [{ meetingIds: [sample] }],
    })
  // Neither the answer nor the new summary is waited for, so both are unfinished when the cloud
  // closes.
  await askAssistant('Who is Jonas?')
  await ask(`meeting-summary/${sample}/regenerate?languageCode=zh`, {})

  // Closing ends the live meeting before it saves, which is how "Stand-up" gets among the saved
  // meetings. Starting again resumes the jobs.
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
  // The unfinished answer is gone, and a message of trouble follows the question that was left
  // without one.
  expect(await ask(`meeting-workspace/conversations/${id}/messages`)).toMatchObject({
    messages: [{ role: 'user' }, { role: 'error' }],
  })
  // With this fault the reply itself holds question and answer, so there is nothing to poll for.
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
  // Reads `cloud` at each call, so after the restart it looks into the new cloud's conversations.
  const messages = () => cloud.state.workspace.conversations.get(id)?.messages.map(({ role }) => role)
  await expect.poll(messages).toEqual(['user', 'assistant'])
  await cloud.close()
  cloud = await start()
  // No polling is needed: the file is read and repaired before `startCloud` resolves.
  expect(messages()).toEqual(['user', 'error'])
})

test('the state is written after a change, and not because the application looks for the network', async () => {
  await cloud.close()
  rmSync(file)
  // Must come before the start, which sets the saving interval. Other timers stay real, because
  // the requests go over a real connection.
  vi.useFakeTimers({ toFake: ['setInterval'] })
  cloud = await start()
  const look = async (method: string) => {
    await fetch(cloud.url, { method })
    // One saving interval passes. A HEAD request isn't counted, so nothing is written; the GET
    // request raises the count from 0 to 1, and the file is there as soon as the tick is over.
    vi.advanceTimersByTime(2000)
    return existsSync(file)
  }
  expect([await look('HEAD'), await look('GET')]).toEqual([false, true])
  vi.useRealTimers()
})

/** Runs a cloud in a process of its own, which ends at once. */
async function runCloud(...shell: string[]): Promise<void> {
  // `process.exit()` without `close()` leaves the saving to the exit handler. The import is
  // relative to the working directory, so the tests have to run from the folder that holds
  // `standins`.
  const script = `
    import { startCloud } from './standins/cloud/server.ts'
    await startCloud({ port: 0, file: ${JSON.stringify(file)} })
    process.exit()`
  const node = [process.execPath, '--import', 'tsx', '--input-type', 'module', '--eval', script]
  // Words given for a shell go before the node command; without any, node itself is the program.
  // An exit of [0, null] means code 0 and no signal.
  const [program = '', ...args] = [...shell, ...node]
  expect(await once(spawn(program, args), 'exit')).toEqual([0, null])
}

test('a cloud that ends with its process saves its state first', async () => {
  await cloud.close()
  // With the file gone, only the child process can have written the one that is found afterwards.
  rmSync(file)
  await runCloud()
  expect(existsSync(file)).toBe(true)
})

test.skipIf(process.platform === 'win32')('a full disk leaves the former state whole', async () => {
  await cloud.close()
  const former = readFileSync(file)
  // No file may grow beyond some kilobytes, so the disk takes the beginning of the state and then no more.
  await runCloud('sh', '-c', 'trap "" XFSZ; ulimit -f 64; exec "$@"', 'sh')
  // Ignoring XFSZ turns the limit into a failed write instead of a killed process. `keepState`
  // catches that error, so the child still ends with 0.
  expect(readFileSync(file).equals(former)).toBe(true)
})

test('a state that can’t be read is kept, and the cloud begins anew', async () => {
  await cloud.close()
  // Text that `deserialize` rejects. A missing file, by contrast, is a normal first start and
  // gives no warning.
  writeFileSync(file, 'half a fi')
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  cloud = await start()
  expect(warn).toHaveBeenCalledOnce()
  expect(readFileSync(`${file}.unreadable`, 'utf8')).toBe('half a fi')
  expect(meetingNamed(cloud.state.meetings, 'Rotterdam')).toBeDefined()
})

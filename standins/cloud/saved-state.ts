import { readFileSync } from 'node:fs'
import { deserialize, serialize } from 'node:v8'
import writeFileAtomic from 'write-file-atomic'
import type { CloudState } from './capabilities'
import type { Control } from './control'
import { isRunning } from './meetings-jobs'
import { endMeeting } from './meetings-live'
import { languageOf } from './workspace/languages'
import { troubleMessage } from './workspace/runs'

const SAVE_EVERY_MS = 2000

/** What outlasts the program: everything but live meetings, jobs and runs. */
const lasting = ({ accounts, devices, meetings, policies, usage, workspace }: CloudState) => ({
  accounts,
  devices,
  meetings: { all: meetings.all },
  policies: { agreements: policies.agreements },
  usage,
  workspace: { conversations: workspace.conversations, documents: workspace.documents },
})

/**
 * Takes over what an earlier cloud has left in the file, and keeps the file up to date while this one runs. The returned
 * function writes it for the last time.
 */
export function keepState(state: CloudState, control: Control, file: string): () => void {
  try {
    const saved = deserialize(readFileSync(file)) as ReturnType<typeof lasting>
    failUnfinished(saved)
    for (const [part, fields] of Object.entries(saved)) Object.assign(state[part as keyof CloudState], fields)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      console.warn(`The stand-in of the cloud begins anew: ${file} can't be read.`)
  }

  const save = () => {
    try {
      writeFileAtomic.sync(file, serialize(lasting(state)), { mode: 0o600 })
    } catch (error) {
      console.error('The stand-in of the cloud will have forgotten this trial at the next start:', error)
    }
  }
  let seen = control.requests.length
  const timer = setInterval(() => {
    // Writing takes too long for a meeting that is being recorded.
    if (control.requests.length === seen || state.live.size > 0) return
    seen = control.requests.length
    save()
  }, SAVE_EVERY_MS).unref()
  const finish = () => {
    process.off('exit', finish)
    clearInterval(timer)
    for (const live of state.live.values()) endMeeting(state, live)
    save()
  }
  process.once('exit', finish)
  return finish
}

/** Whatever was under way when the earlier cloud ended has failed. */
function failUnfinished({ meetings, workspace }: ReturnType<typeof lasting>): void {
  for (const { transcript, translation, intel } of meetings.all.values()) {
    const notes = [...intel.values()].flatMap(({ summary, mindMap }) => [summary, mindMap])
    for (const job of [transcript, translation, ...notes]) if (isRunning(job.status)) job.status = 'FAILED'
  }
  for (const { messages } of workspace.conversations.values()) {
    for (const task of messages.flatMap(({ tasks = [] }) => tasks))
      if (task.status === 'queued' || task.status === 'running') task.status = 'failed'
    const last = messages.at(-1)
    if (last?.role === 'user') messages.push(troubleMessage(languageOf(last.content)))
  }
}

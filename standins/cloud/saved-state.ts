import { readFileSync, renameSync } from 'node:fs'
import { deserialize, serialize } from 'node:v8'
import { writeWholeFile } from '../whole-file'
import type { CloudState } from './capabilities'
import type { Control } from './control'
import { resumeJobs } from './meetings-jobs'
import { endMeeting } from './meetings-live'
import { languageOf } from './languages/questions'
import { troubleMessage } from './workspace/runs'

const SAVE_EVERY_MS = 2000

/** What outlasts the program: everything but live meetings and runs. */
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
    failUnanswered(saved)
    for (const [part, fields] of Object.entries(saved)) Object.assign(state[part as keyof CloudState], fields)
    resumeJobs(state.meetings)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
      const aside = `${file}.unreadable`
      renameSync(file, aside)
      console.warn(
        `The stand-in of the cloud begins anew: it can't read its state, which is now in ${aside}.`,
      )
    }
  }

  const save = () => {
    try {
      writeWholeFile(file, serialize(lasting(state)))
    } catch (error) {
      console.error("The stand-in of the cloud can't save what has just changed:", error)
    }
  }
  let seen = 0
  const timer = setInterval(() => {
    // The application asks for a head every other second to see whether there is a network.
    const orders = control.requests.filter(name => !name.startsWith('HEAD ')).length
    // Writing takes too long for a meeting that is being recorded.
    if (orders === seen || state.live.size > 0) return
    seen = orders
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

/** Questions and documents that the earlier cloud was working on have failed. */
function failUnanswered({ workspace }: ReturnType<typeof lasting>): void {
  for (const conversation of workspace.conversations.values()) {
    const messages = conversation.messages.filter(({ id }) => id !== conversation.growing)
    conversation.messages = messages
    conversation.growing = undefined
    for (const task of messages.flatMap(({ tasks = [] }) => tasks))
      if (task.status === 'queued' || task.status === 'running') task.status = 'failed'
    const last = messages.at(-1)
    if (last?.role === 'user') messages.push(troubleMessage(languageOf(last.content, conversation.locale)))
  }
}

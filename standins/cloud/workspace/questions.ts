import type { WorkspaceMessage, WorkspaceTask } from '#contract/meeting-workspace'
import { Refusal, text, type Call, type Capability } from '../capability'
import { textsIn } from '../languages/texts'
import { workOn } from '../meetings-jobs'
import { answerFrom } from './answers'
import { conversationOf, keepQuestion, messageOf, newMessage } from './conversations'
import { generalAnswer } from './general-answers'
import { outlineFor } from './outlines'
import { planFor } from './plans'
import {
  add,
  change,
  progress,
  runReply,
  startRun,
  tellTrouble,
  Trouble,
  work,
  write,
  type Run,
} from './runs'
import { readSources, referenceOf, scopeOf } from './sources'

const strings = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter(item => typeof item === 'string') : []

/** The request's question as a message, with exactly the meetings and files that were ticked. */
function questionIn({ params }: Call): WorkspaceMessage {
  const content = text(params.question).trim()
  if (!content) throw new Refusal(1001, 'question is empty')
  const groups = (Array.isArray(params.referenceGroups) ? params.referenceGroups : []) as Record<
    string,
    unknown
  >[]
  const shown = (params.temporaryReference ?? {}) as Record<string, unknown>
  return newMessage({
    role: 'user',
    content,
    temporaryReference: {
      mode: shown.mode === 'meetings' || shown.mode === 'files' ? shown.mode : 'none',
      meetingIds: groups.flatMap(group => strings(group.meetingIds)),
      attachmentIds: groups.flatMap(group => strings(group.attachmentIds)),
      meetingNames: strings(shown.meetingNames),
      fileNames: strings(shown.fileNames),
    },
  })
}

/** Answers a question from its meetings and files; without any, from general knowledge. */
async function reply(
  call: Call,
  run: Run,
  question: string,
): Promise<Pick<WorkspaceMessage, 'content' | 'citations'>> {
  const { meetingIds, attachmentIds } = referenceOf(run)
  if (meetingIds.length + attachmentIds.length === 0) {
    const asked = run.conversation.messages.filter(({ role }) => role === 'user')
    return { content: generalAnswer(question, run.language, asked.at(-2)?.content) }
  }
  return answerFrom(await readSources(call, run), question, run.language)
}

async function answer(call: Call, run: Run): Promise<void> {
  const { language, about: question } = run
  const { answer: ordered, errorKind } = call.fault
  await workOn(call.state.meetings, 1 / 2, run.stop.signal)
  if (errorKind)
    throw new Trouble(ordered ?? textsIn(language).assistant.nothingFound, {
      errorKind,
    })

  const plan = ordered === undefined ? planFor(question, scopeOf(call, run, language), language) : undefined
  if (!plan) {
    const said = ordered === undefined ? await reply(call, run, question.content) : { content: ordered }
    return write(run, newMessage({ role: 'assistant', parentMessageId: question.id, ...said }))
  }
  add(run, plan)
  if (!plan.requiresConfirmation) await carryOut(call, run, plan)
}

/** Carries out one task: an answer, or the outline of a document. */
async function carryOutTask(
  call: Call,
  run: Run,
  plan: WorkspaceMessage,
  task: WorkspaceTask,
): Promise<void> {
  const place = { parentMessageId: plan.id, taskId: task.id }
  if (task.type === 'report' || task.type === 'ppt') {
    await work(call, run, plan, task, ['reading meeting context', 'generating outline'])
    const { templateName, ...outline } = outlineFor(call, run, task.type, place)
    add(run, outline)
    change(run, outline, { templateName })
    task.status = 'waiting_user_input'
  } else {
    await work(call, run, plan, task, ['reading meeting context'])
    const said = await reply(call, run, task.title ?? '')
    await write(run, newMessage({ role: 'assistant', ...place, ...said }))
    task.status = 'completed'
  }
}

/** Carries out the plan's tasks one after another. A failed task doesn't stop the others. */
async function carryOut(call: Call, run: Run, plan: WorkspaceMessage): Promise<void> {
  const tasks = (plan.tasks ?? []).filter(
    ({ status }) => status !== 'completed' && status !== 'waiting_user_input',
  )
  for (const task of tasks) progress(run, plan, task, 'queued', 0)
  for (const task of tasks)
    await carryOutTask(call, run, plan, task).catch((error: unknown) => {
      if (run.stop.signal.aborted) throw error
      task.status = 'failed'
      tellTrouble(run, error)
    })
}

export const questions: Capability = {
  meetingService: {
    async 'POST meeting-workspace/conversations/:id/ask'(call) {
      const conversation = conversationOf(call)
      const question = questionIn(call)
      keepQuestion(call, conversation, question)
      const answered = await runReply(
        call,
        startRun(call, conversation, 'ask', question, run => answer(call, run)),
      )
      return { ...answered, messages: [question, ...(answered.messages ?? [])] }
    },
    'POST meeting-workspace/conversations/:id/tasks/confirm'(call) {
      const conversation = conversationOf(call)
      const plan = messageOf(conversation, call.params.messageId, 'task_understanding')
      return runReply(
        call,
        startRun(call, conversation, 'task_confirm', plan, run => carryOut(call, run, plan)),
      )
    },
  },
}

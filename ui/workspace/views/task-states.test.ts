import { expect, test } from 'vitest'
import type { TaskStatus, WorkspaceTask } from '#contract/meeting-workspace'
import { progressStage, runningTasks, taskLabel, type TaskLabel, type TaskParts } from './task-states'

const nothing = { running: false, error: false, outline: false, result: false, generating: false }

test.each<[TaskStatus, Partial<TaskParts>, TaskLabel]>([
  ['running', { running: true }, 'running'],
  ['queued', {}, 'waiting'],
  ['waiting_user_input', { outline: true }, 'confirm'],
  ['running', { outline: true, generating: true, running: true }, 'running'],
  ['waiting_user_input', { outline: true, result: true }, 'completed'],
  ['completed', { error: true }, 'failed'],
  ['cancelled', { running: true }, 'cancelled'],
])('a task that is %s, with %o: %s', (status, parts, label) =>
  expect(taskLabel({ id: 'a', status }, { ...nothing, ...parts })).toBe(label),
)

test('the first unfinished task at work counts as running, as do those that the service reports as running', () => {
  const task = (id: string, status: TaskStatus): WorkspaceTask => ({ id, status })
  const names = (...tasks: WorkspaceTask[]) =>
    runningTasks(tasks, ({ id }) => id !== 'stopped').map(({ id }) => id)
  expect(names(task('a', 'completed'), task('b', 'pending'), task('c', 'pending'))).toEqual(['b'])
  expect(names(task('stopped', 'pending'), task('b', 'pending'))).toEqual(['b'])
  expect(names(task('a', 'running'), task('b', 'queued'), task('c', 'running'))).toEqual(['a', 'c'])
  expect(names(task('a', 'waiting_user_input'), task('b', 'cancelled'))).toEqual([])
})

test.each([
  [' Queued', { key: 'meetingWorkspace.conversation.progress.queued' }],
  ['Drafting the summary', { key: 'meetingWorkspace.conversation.progress.writing' }],
  ['Analysing spending', 'Analysing spending'],
])('the stage %j is shown as %j', (label, stage) => expect(progressStage(label)).toEqual(stage))

import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import type { ShownMessage } from '../run-state'
import { TaskRow } from './TaskRow'
import { threadsOf } from './threads'

test('a plan that can’t be started again has failed only for the tasks that have brought nothing', () => {
  const tasks = [{ id: 'finished' }, { id: 'open' }]
  const inPlan = { parentMessageId: 'plan', content: '', createdAt: 1 }
  const messages: ShownMessage[] = [
    { id: 'plan', role: 'task_understanding', content: 'Plan', createdAt: 1, tasks },
    { id: 'report', role: 'report_result', taskId: 'finished', ...inPlan },
    { id: 'error', role: 'error', ...inPlan },
  ]
  const [plan = { message: messages[0] as ShownMessage, children: [] }] = threadsOf(messages)
  const states = tasks.map(task =>
    /Failed|Completed/.exec(renderToStaticMarkup(<TaskRow task={task} plan={plan} running={false} />)),
  )
  expect(states.map(String)).toEqual(['Completed', 'Failed'])
})

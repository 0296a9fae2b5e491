import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { withConfigLock } from './config-mutex'

test('edits run one after another in the order they were asked for, also after a failure', async () => {
  const steps: string[] = []
  const edit = (name: string) =>
    withConfigLock(async () => {
      steps.push(`${name} starts`)
      await sleep(2)
      steps.push(`${name} ends`)
      if (name === 'a') throw new Error('broken')
    })
  const first = edit('a')
  const others = [edit('b'), edit('c')]
  await expect(first).rejects.toThrow('broken')
  await Promise.all(others)
  expect(steps).toEqual(['a starts', 'a ends', 'b starts', 'b ends', 'c starts', 'c ends'])
})

test('an edit inside an edit doesn’t wait for itself', async () => {
  const inner = withConfigLock(async () => {
    await sleep(1)
    return withConfigLock(async () => 'done')
  })
  expect(await inner).toBe('done')
})

test('work that outlives the lock queues like any other', async () => {
  const steps: string[] = []
  let leftover = Promise.resolve()
  await withConfigLock(async () => {
    leftover = sleep(5).then(() => withConfigLock(async () => void steps.push('leftover')))
  })
  await withConfigLock(async () => {
    await sleep(15)
    steps.push('next holder')
  })
  await leftover
  expect(steps).toEqual(['next holder', 'leftover'])
})

import { expect, test } from 'vitest'
import { toast } from './toast'

test('an error is shown once, and long enough to be read', () => {
  const long = 'The recording can’t be saved. '.repeat(8)
  toast.error('No access')
  toast.error('No access')
  toast.error(long)
  toast.error('x'.repeat(8000))
  toast.error('Gone in a second', { duration: 1000 })
  toast.success('Saved')
  expect(toast.getToasts()).toMatchObject([
    { title: 'No access', duration: 6000 },
    { title: long, duration: 14_400 },
    { duration: 60_000 },
    { title: 'Gone in a second', duration: 1000 },
    { title: 'Saved' },
  ])
})

/*
 * Checks which picture accompanies the captured sound on each system, and that a lost page yields
 * none.
 */
import type { WebFrameMain } from 'electron'
import { expect, test } from 'vitest'
import { findPicture } from './loopback-audio'

const page = { url: 'the page' } as WebFrameMain
const screen = { name: 'Entire screen' }

// The rows around Darwin 23.2 fix the limit: 23.1 still needs a screen, and so does 22.6, whose
// higher minor number must not count.
test.each([
  ['darwin', '25.0.0', page],
  ['darwin', '23.2.0', page],
  ['darwin', '23.1.0', screen],
  ['darwin', '22.6.0', screen],
  ['win32', '10.0.26100', screen],
  ['linux', '6.12.0', page],
] as const)('on %s %s the computer’s sound is captured with %o', async (platform, release, picture) => {
  expect(await findPicture(page, { platform, release })).toMatchObject(picture)
})

test('a page that has gone away captures nothing', async () => {
  // Release 24 needs no screen, so the missing page itself decides the result.
  expect(await findPicture(null, { platform: 'darwin', release: '24.0.0' })).toBeUndefined()
})

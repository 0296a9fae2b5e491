import { expect, test } from './application'

test('the window opens over a working request channel and the application quits in order', async ({
  application,
}) => {
  const page = await application.start()
  await expect.poll(() => page.evaluate(() => window.bridge.ipc.invoke('app:name'))).toBe('Kelvane')
  expect(await application.quit()).toBe(0)
  expect(
    application
      .crashLog()
      .trim()
      .split('\n')
      .map(line => line.slice(25))
      .slice(-4),
  ).toEqual(['app before-quit', 'app will-quit', 'app quit: exitCode=0', 'process exit: code=0'])
})

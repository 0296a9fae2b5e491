import type { Page } from '@playwright/test'
import type { GatewayStatus } from '#contract/gateway-status'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { setMoods, type Moods } from '../standins/runtime/moods'
import { expect, test, type Application } from './application'
import { callHostApi, startGateway } from './host-api'
import { addNoor, button, goTo, section, signIn, signOut, startSignedIn } from './people'

/** Opens the chat from the menu, and starts the gateway there. */
async function openChat(application: Application): Promise<Page> {
  const page = await startSignedIn(application)
  await application.command('clickMenuItem', 'Navigate > Chat')
  await button(page, 'Restart').click()
  await expect(page.getByText('Dock 4 is free for eleven hours')).toBeVisible()
  return page
}

const isTroubledBy = (application: Application, moods: Partial<Moods>) =>
  setMoods(moods, join(application.home, 'tmp'))

const composer = (page: Page) => page.getByRole('textbox', { name: 'Chat' })
/** A complete answer also stands, for a moment, where screen readers find it. */
const message = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
const session = (page: Page, label: string) => page.locator('.session').filter({ hasText: label })

async function say(page: Page, text: string): Promise<void> {
  await composer(page).fill(text)
  await composer(page).press('Enter')
}

async function deleteTalk(page: Page, label: string): Promise<void> {
  await session(page, label).hover()
  await session(page, label).getByRole('button', { name: 'Delete session' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(session(page, label)).toBeHidden()
}

test('an agent answers with its steps; the talk is there again after a restart, and gone when it is deleted', async ({
  application,
}) => {
  const page = await openChat(application)
  await button(page, 'New Chat').click()
  await expect(composer(page)).toBeFocused()
  await say(page, 'Draw these words and open https://data.example/x')
  await expect(button(page, 'Stop')).toBeVisible()
  await expect(page.getByRole('button', { name: /Error.*web_fetch/ })).toBeVisible()
  await expect(message(page, 'Each bar is a word, as long as its letters.')).toBeVisible()
  await expect(button(page, 'Send')).toBeVisible()
  await expect(page.getByRole('button', { name: 'image' })).toBeVisible()
  await page.getByRole('button', { name: 'web_fetch' }).click()
  await expect(page.getByText('"url": "https://data.example/x"')).toBeVisible()
  // In the smallest window, too, nothing in the talk needs to be scrolled sideways.
  await page.setViewportSize({ width: 1050, height: 700 })
  const talked = page.locator('.chat .scroll')
  expect(await talked.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)

  await application.quit()
  const again = await application.start()
  await startGateway()
  await application.command('clickMenuItem', 'Navigate > Chat')
  const talk = session(again, 'Draw these words')
  await expect(talk.getByRole('button').first()).toHaveAttribute('aria-current', 'true')
  await expect(again.getByRole('button', { name: /web_fetch/ })).toContainText('Error')
  await expect(again.getByRole('button', { name: 'image' })).toBeVisible()

  await deleteTalk(again, 'Draw these words')
  await expect(again.getByText('Dock 4 is free for eleven hours')).toBeVisible()
  await again.reload()
  await expect(session(again, 'Which dock')).toBeVisible()
  await expect(session(again, 'Draw these words')).toBeHidden()

  await again.getByRole('button', { name: /^Older than 1 month/ }).click()
  await expect(session(again, 'Compare the three offers')).toBeVisible()
  // The first group opens in the place of one that has lost its only talk.
  await again.getByRole('button', { name: /^Yesterday/ }).click()
  await deleteTalk(again, 'Parcel check')
  await expect(session(again, 'Which dock')).toBeVisible()
})

test('files go with a message: chosen, pasted, and one that was missing at first', async ({
  application,
}) => {
  const page = await openChat(application)
  const folder = join(application.home, 'Jane Doe')
  mkdirSync(folder)
  writeFileSync(join(folder, 'offer (1).txt'), 'Forty scanners\nfor the cold store')
  await application.command('answerNextDialog', 'open', [
    join(folder, 'offer (1).txt'),
    join(folder, 'gone.pdf'),
  ])
  await button(page, 'Attach Files').click()
  await expect(page.getByRole('listitem').filter({ hasText: 'gone.pdf' })).toContainText('Error')
  await composer(page).evaluate(field => {
    const data = new DataTransfer()
    data.items.add(new File(['pasted words'], 'notes.md', { type: 'text/markdown' }))
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }))
  })
  await expect(page.getByRole('listitem').filter({ hasText: 'notes.md' })).toContainText('12')
  await expect(button(page, 'Send')).toBeDisabled()

  writeFileSync(join(folder, 'gone.pdf'), 'It is back')
  await button(page, 'Retry failed attachments').click()
  await button(page, 'Send').click()
  await expect(page.getByText('Forty scanners')).toBeVisible()
  const question = message(page, 'offer (1).txt').first()
  for (const name of ['offer (1).txt', 'gone.pdf', 'notes.md']) await expect(question).toContainText(name)
  await expect(button(page, 'Send')).toBeVisible()

  await button(page, 'Refresh chat').click()
  await expect(question).toContainText('gone.pdf')
  await expect(page.getByRole('article').filter({ hasText: 'Process the attached file(s).' })).toHaveCount(1)
})

test('a file that is dropped while the gateway is down waits in its talk, and opens by a click once it was sent', async ({
  application,
}) => {
  const page = await startSignedIn(application)
  await application.command('clickMenuItem', 'Navigate > Chat')
  await expect(composer(page)).toBeDisabled()
  writeFileSync(join(application.home, 'stock.json'), '{}')
  const { x = 0, y = 0 } = (await composer(page).boundingBox()) ?? {}
  const data = { items: [], files: [join(application.home, 'stock.json')], dragOperationsMask: 1 }
  const debugging = await page.context().newCDPSession(page)
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await debugging.send('Input.dispatchDragEvent', { type, x: x + 9, y: y + 9, data })
  const file = page.getByRole('listitem').filter({ hasText: 'stock.json' })
  await expect(file).toContainText('2 B')
  await expect(button(page, 'Send')).toBeDisabled()

  await button(page, 'Restart').click()
  await session(page, 'Which dock').getByRole('button').first().click()
  await expect(page.getByText('Dock 4 is free for eleven hours')).toBeVisible()
  await expect(file).toBeHidden()
  await session(page, 'Chat').getByRole('button').first().click()
  await expect(file).toBeVisible()
  await button(page, 'Send').click()
  const sent = message(page, 'stock.json').first()
  await sent.getByRole('button', { name: 'stock.json' }).click()
  const opened = async () => (await application.state()).openedOutside
  await expect.poll(opened).toEqual([expect.stringMatching(/\.json$/)])
})

test('an answer offers the files that a Chinese text names, also in a home folder with a blank, and no others', async ({
  application,
}) => {
  application.env['HOME'] = join(application.home, '用户 名')
  const file = join(application.home, '用户 名/桌面/季度报告（终稿）.txt')
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, '工期5~7天')
  const page = await openChat(application)
  await button(page, 'New Chat').click()
  await say(page, `已保存到${file}，数据来自采购/报价单.xlsx`)
  await expect(message(page, 'You said')).toBeVisible()
  const files = page.locator('.file')
  await expect(files).toHaveText(['季度报告（终稿）.txt12 B'])
  await files.click()
  await expect.poll(async () => (await application.state()).openedOutside).toEqual([file])
  rmSync(file)
  await files.press('Enter')
  await expect(page.getByText('Failed to open path')).toBeVisible()
})

test('a click on a document that a stranger’s message names starts no program', async ({ application }) => {
  const page = await openChat(application)
  await button(page, 'New Chat').click()
  const offer = join(application.home, '报价单.pdf')
  writeFileSync(offer, '')
  const files = ['some-app:run/Invoice.pdf', offer]
  await say(page, files.map(path => `[media attached: ${path} (application/pdf) | ${path}]`).join('\n'))
  for (const name of ['Invoice.pdf', '报价单.pdf'])
    await page.locator('.file', { hasText: name }).last().click()
  await expect.poll(async () => (await application.state()).openedOutside).toEqual([offer])
})

test('cells of a spreadsheet are pasted as text, a picture as a file; a held Backspace leaves the chosen agent', async ({
  application,
}) => {
  const page = await openChat(application)
  await callHostApi('POST', 'agents', { name: 'Dock' })
  await goTo(page, '/devices')
  await application.command('clickMenuItem', 'File > New Chat')
  const paste = async (text: Record<string, string>) => {
    await page.evaluate(async text => {
      const canvas = document.createElement('canvas')
      const picture = await new Promise<Blob>(resolve => canvas.toBlob(blob => blob && resolve(blob)))
      await navigator.clipboard.write([new ClipboardItem({ ...text, 'image/png': picture })])
    }, text)
    await composer(page).press('Control+V')
  }
  await button(page, 'Choose Agent').click()
  await page.getByRole('menuitemradio', { name: 'Dock' }).click()
  await paste({ 'text/plain': 'North\t12', 'text/html': '<table><tr><td>North<td>12</table>' })
  await expect(composer(page)).toHaveValue('North\t12')
  for (let times = 0; times < 12; times++) await page.keyboard.down('Backspace')
  await page.keyboard.up('Backspace')
  await expect(composer(page)).toHaveValue('')
  await expect(page.getByText('@Dock')).toBeVisible()
  await paste({ 'text/html': '<img src="https://data.example/dock.png">' })
  await expect(page.locator('.composer img')).toHaveCount(1)
  await page.keyboard.press('Backspace')
  await expect(page.getByText('@Dock')).toBeHidden()
})

test('a message that can’t be sent is in the composer again, with its files, and waits there for its user', async ({
  application,
  cloud,
}) => {
  const page = await openChat(application)
  await composer(page).evaluate(field => {
    const data = new DataTransfer()
    data.items.add(new File(['a picture'], 'dock.png', { type: 'image/png' }))
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }))
  })
  await composer(page).fill('What is this?')
  await expect(button(page, 'Send')).toBeEnabled()
  rmSync(join(application.home, '.openclaw/media/outbound'), { recursive: true })
  await button(page, 'Send').click()
  await expect(page.getByRole('alert')).toContainText('no such file')
  await expect(composer(page)).toHaveValue('What is this?')
  const picture = page.getByRole('listitem').filter({ hasText: 'dock.png' })
  await expect(picture).toBeVisible()
  await expect(message(page, 'What is this?')).toBeHidden()

  // The login expires while the user chooses another file: the cloud refuses the next request.
  const opened = application.command('nextDialog')
  await button(page, 'Attach Files').click()
  await opened
  const noor = addNoor(cloud)
  cloud.state.accounts.sessions.clear()
  await section(page, 'Devices').click()
  await expect(button(page, 'Sign In')).toBeVisible()
  writeFileSync(join(application.home, 'plan.pdf'), 'The plan')
  await application.command('answerDialog', [join(application.home, 'plan.pdf')])
  const openChatAs = async (account: { email: string; password: string }) => {
    await signIn(page, account)
    await expect(page.getByRole('navigation')).toBeVisible()
    await application.command('clickMenuItem', 'Navigate > Chat')
    await expect(composer(page)).toBeEnabled()
  }
  await openChatAs({ ...SAMPLE_ACCOUNT, email: SAMPLE_ACCOUNT.email.toUpperCase() })
  await expect(composer(page)).toHaveValue('What is this?')
  await expect(picture).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: 'plan.pdf' })).toBeVisible()
  for (const account of [noor, SAMPLE_ACCOUNT]) {
    await signOut(page)
    await page.reload()
    await openChatAs(account)
    await expect(composer(page)).toHaveValue('')
    await expect(picture).toBeHidden()
  }
})

test('a question goes into the talk in which it was written, and back when the gateway dies', async ({
  application,
}) => {
  const page = await openChat(application)
  await button(page, 'New Chat').dblclick()
  await composer(page).fill('Does anybody hear me?')
  await goTo(page, '/devices')
  await page.reload()
  await goTo(page, '/chat')
  await expect(session(page, 'Which dock')).toBeVisible()
  const hangGateway = async () => {
    const { pid = 0 } = (await callHostApi('GET', 'gateway/status')) as GatewayStatus
    process.kill(pid, 'SIGSTOP')
    return pid
  }
  const pid = await hangGateway()
  await composer(page).press('Enter')
  await expect(message(page, 'Does anybody hear me?')).toBeVisible()
  await session(page, 'Which dock').getByRole('button').first().click()
  await expect(composer(page)).toHaveValue('')
  process.kill(pid, 'SIGKILL')
  await expect(page.getByText('“Does anybody hear me?” wasn’t sent')).toBeVisible()

  await session(page, 'Does anybody hear me?').getByRole('button').first().click()
  await expect(composer(page)).toHaveValue('Does anybody hear me?')
  await expect(composer(page)).toBeFocused() // the gateway runs again
  await composer(page).press('Enter')
  await expect(message(page, 'You said: Does anybody hear me?')).toBeVisible()
  await expect(page.locator('.session')).toHaveCount(2)

  // A gateway that hangs needn't be asked about a talk that it doesn't know.
  await button(page, 'New Chat').click()
  await composer(page).fill('Never sent')
  const hanging = await hangGateway()
  await page.reload()
  await expect(composer(page)).toHaveValue('Never sent')
  await deleteTalk(page, 'New Chat')
  process.kill(hanging, 'SIGKILL')
})

test('an answer is stopped, and each talk goes on by itself', async ({ application }) => {
  const page = await openChat(application)
  const long = 'a long story that nobody has to hear to its end '.repeat(8)
  await button(page, 'New Chat').click()
  await say(page, `First: ${long}`)
  await expect(message(page, 'You said: First: a long')).toBeVisible()

  // The second talk is free while the first one is being answered.
  await button(page, 'New Chat').click()
  isTroubledBy(application, { wordMs: 300 }) // slow enough to be stopped
  await say(page, `Second: ${long}`)
  await expect(message(page, 'You said: Second: a long story that')).toBeVisible()
  await button(page, 'Stop').click()
  await expect(button(page, 'Send')).toBeVisible()
  const stopped = page.locator('.answer').last()
  const words = await stopped.textContent()
  await session(page, 'First').getByRole('button').first().click()
  await expect(message(page, 'No language model stands behind me')).toBeVisible()
  await expect(page.getByText('Second')).toHaveCount(1)
  await session(page, 'Second').getByRole('button').first().click()
  await expect(stopped).toContainText(words?.trim() ?? 'nothing')
  await expect(message(page, 'No language model stands behind me')).toBeHidden()

  // An agent that works for long without a word can still be stopped by a user who comes back.
  isTroubledBy(application, { agent: 'silent' })
  await say(page, 'Third')
  await session(page, 'First').getByRole('button').first().click()
  await expect(button(page, 'Send')).toBeVisible()
  await session(page, 'Second').getByRole('button').first().click()
  await expect(button(page, 'Stop')).toBeVisible()
  await page.reload()
  await expect(message(page, 'Third')).toBeVisible()
  await button(page, 'Stop').click()
  await expect(button(page, 'Send')).toBeVisible()

  await application.command('clickMenuItem', 'File > New Chat')
  await expect(message(page, 'Third')).toBeHidden()
  await expect(composer(page)).toBeFocused()
})

test('an agent that has used a tool is at work until its answer ends, and can be stopped', async ({
  application,
}) => {
  const page = await openChat(application)
  isTroubledBy(application, { wordMs: 1000 })
  await say(page, '请写下：会议推迟到周五 📅')
  await expect(message(page, 'It is')).toBeVisible()
  await button(page, 'Stop').click()
  await expect(button(page, 'Send')).toBeVisible()
  await button(page, 'Refresh chat').click()
  await expect(page.getByRole('button', { name: 'write' })).toBeVisible()
  await expect(message(page, 'It is')).toHaveCount(1)
})

test('a question that comes while the runtime is taking up a new agent is answered all the same', async ({
  application,
}) => {
  const page = await openChat(application)
  isTroubledBy(application, { agent: 'hesitates' })
  await button(page, 'New Chat').click()
  await say(page, '你好，有人吗？👋')
  await expect(message(page, 'You said: 你好')).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()
  await page.reload()
  await expect(message(page, '你好')).toHaveCount(2)
})

test('an agent’s main talk is gone when it is deleted, until something is said there again', async ({
  application,
}) => {
  const GUARD = '门卫（夜班）🌙'
  const page = await openChat(application)
  await callHostApi('POST', 'agents', { name: GUARD })
  const ask = async (question: string) => {
    await button(page, 'Choose Agent').click()
    await page.getByRole('menuitemradio', { name: GUARD }).click()
    await say(page, question)
    await expect(message(page, `You said: ${question}`)).toBeVisible()
    await expect(button(page, 'Send')).toBeVisible()
  }
  await goTo(page, '/devices')
  await application.command('clickMenuItem', 'Navigate > Chat')
  await ask('四号门今晚有车吗？')
  await deleteTalk(page, GUARD)
  await page.reload()
  await expect(session(page, 'Which dock')).toBeVisible()
  await expect(session(page, GUARD)).toBeHidden()
  await ask('明天呢？')
  await expect(session(page, GUARD)).toBeVisible()
  await expect(message(page, '四号门')).toBeHidden()
})

test('an answer that somebody else has asked for in the same talk can be stopped', async ({
  application,
}) => {
  const page = await openChat(application)
  isTroubledBy(application, { wordMs: 100 })
  await say(page, '预算是多少？')
  await expect(message(page, 'You said: 预算是多少？')).toBeVisible()
  await expect(button(page, 'Send')).toBeVisible()
  isTroubledBy(application, { wordMs: 3000 })
  await page.evaluate(async () => {
    const { ipc } = window.bridge
    const listed = await ipc.invoke('gateway:rpc', 'sessions.list', {})
    const { sessions } = (listed as { result: { sessions: { key: string }[] } }).result
    const question = { sessionKey: sessions[0]?.key, message: '时间呢？', idempotencyKey: 'by-phone' }
    await ipc.invoke('gateway:rpc', 'chat.send', question)
  })
  // The runtime's record has it, and behind it the answer to the first question.
  await expect(message(page, '时间呢？')).toBeVisible()
  await expect(button(page, 'Stop')).toBeVisible()
  await button(page, 'Stop').click()
  await expect(button(page, 'Send')).toBeVisible()
})

test('on a slow computer too, a growing talk stays at its end until the reader scrolls up, however slowly', async ({
  application,
}) => {
  const page = await openChat(application)
  const debugging = await page.context().newCDPSession(page)
  await debugging.send('Emulation.setCPUThrottlingRate', { rate: 6 })
  const talk = page.locator('.chat .scroll')
  const restBelow = () =>
    talk.evaluate(({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight)
  const atEnd = () => expect.poll(restBelow).toBeLessThan(3)

  isTroubledBy(application, { agent: 'rewords', wordMs: 5 })
  await say(page, 'a long story '.repeat(120))
  await expect(message(page, 'In other words: You said: a long')).toBeVisible()
  await atEnd()
  await page.setViewportSize({ width: 700, height: 600 })
  await atEnd()

  isTroubledBy(application, { wordMs: 30 })
  await say(page, 'a longer story '.repeat(300))
  await expect(message(page, 'You said: a longer story').last()).toBeVisible()
  await button(page, 'Collapse sidebar').click()
  await button(page, 'Chat History').click()
  await expect.poll(restBelow).toBeLessThan(80)
  await talk.hover()
  for (let step = 0; step < 30; step++) await page.mouse.wheel(0, -10)
  const grow = async () => {
    const rest = await restBelow()
    await expect.poll(restBelow).toBeGreaterThan(rest + 60)
  }
  const place = () => talk.evaluate(area => area.scrollTop)
  await grow()
  const seen = await place()
  await grow()
  expect(await place()).toBe(seen)
})

for (const [agent, told] of [
  ['fails', '429 You exceeded your current quota'],
  ['dies', 'The answer '],
  ['trailsOff', ''],
] as const) {
  test(`an agent that ${agent} leaves what it has said, and the user can go on`, async ({ application }) => {
    const page = await openChat(application)
    isTroubledBy(application, { agent })
    await say(page, 'One two three four five six seven eight nine')
    await expect(message(page, 'You said: One two three')).toBeVisible()
    if (told) await expect(page.getByRole('alert')).toContainText(told)
    isTroubledBy(application, {})
    await expect(button(page, 'Send')).toBeVisible()
    await expect(message(page, 'You said: One two three')).toHaveCount(1)
    await expect(composer(page)).toBeEnabled()
    await say(page, 'And now?')
    await expect(message(page, 'You said: And now?')).toBeVisible()
    await expect(message(page, 'You said: One two three')).toHaveCount(1)
  })
}

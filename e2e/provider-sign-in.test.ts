import { once } from 'node:events'
import { rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { EARLIER_RUNTIME } from '../scripts/build'
import { MODEL_KEY } from '../standins/providers/model-keys'
import { expect, type Application } from './application'
import { callHostApi, listenToEvents } from './host-api'
import { button, goTo, startAt } from './people'
import { test } from './providers'

const start = (provider: string) => callHostApi('POST', 'providers/oauth/start', { provider })
const cancel = () => callHostApi('POST', 'providers/oauth/cancel')
const done = { success: true }

/** The page that the application opens in the user's browser after `begin`. */
async function nextPage(application: Application, begin: () => unknown): Promise<string> {
  const opened = async () => (await application.state()).openedOutside
  const before = (await opened()).length
  await begin()
  await expect.poll(async () => (await opened()).length).toBe(before + 1)
  return (await opened()).at(-1) ?? ''
}

/** Approves or declines on that page. Returns the address that the browser is sent to, or the page that follows. */
async function decide(
  page: string,
  decision: 'approved' | 'declined',
  redirect: 'follow' | 'manual' = 'follow',
) {
  const answer = await fetch(page, { method: 'POST', body: new URLSearchParams({ decision }), redirect })
  return answer.headers.get('location') ?? (await answer.text())
}

/** With a runtime that keeps them in files. */
function tokensOf(application: Application, agent: string, profile: string): Record<string, unknown> {
  const file = JSON.parse(application.read(`.openclaw/agents/${agent}/agent/auth-profiles.json`))
  return file.profiles[profile]
}

test('after a sign-in at OpenAI every agent has the tokens, also when the user pastes the code', async ({
  application,
  providers: _providers,
}) => {
  await application.start({ TERNWICK_REPO_ROOT: EARLIER_RUNTIME })
  await callHostApi('POST', 'agents', { name: 'Anna' })
  const heard = await listenToEvents('oauth:')
  const page = await nextPage(application, async () => expect(await start('openai')).toEqual(done))
  expect(await decide(page, 'approved')).toContain(
    'Authentication successful. Return to Kelvane to continue.',
  )
  const account = { provider: 'openai', accountId: 'openai' }
  await expect
    .poll(() => heard)
    .toEqual([
      { name: 'oauth:start', data: account },
      { name: 'oauth:success', data: { ...account, success: true } },
    ])
  const first = tokensOf(application, 'main', 'openai-codex:default')
  expect(first).toMatchObject({ type: 'oauth', projectId: 'account-mira' })
  expect(tokensOf(application, 'anna', 'openai-codex:default')).toEqual(first)

  const foreign = createServer(socket => socket.end()).listen(1455, '127.0.0.1')
  await once(foreign, 'listening')
  const secondPage = await nextPage(application, () => start('openai'))
  await expect.poll(() => heard.at(-1)).toMatchObject({ name: 'oauth:code', data: { mode: 'manual' } })
  expect(heard.at(-1)?.data.authorizationUrl).toBe(secondPage)
  const sentTo = await decide(secondPage, 'approved', 'manual')
  expect(await callHostApi('POST', 'providers/oauth/submit', { code: ' ' })).toMatchObject({ success: false })
  expect(await callHostApi('POST', 'providers/oauth/submit', { code: sentTo })).toEqual(done)
  await expect.poll(() => heard.at(-1)?.name).toBe('oauth:success')
  expect(await callHostApi('POST', 'providers/oauth/submit', { code: sentTo })).toEqual({
    success: false,
    error: 'No active manual OAuth input pending',
  })
  foreign.close()

  const second = tokensOf(application, 'anna', 'openai-codex:default')
  expect(second.access).not.toBe(first.access)
  const { searchParams } = new URL(sentTo)
  const secrets = [first, second].flatMap(({ access, refresh }) => [access, refresh])
  const written = application.log() + application.output
  for (const secret of [...secrets, searchParams.get('code'), searchParams.get('state')]) {
    expect(written).not.toContain(secret)
  }
})

test('Google tells whose account and project it is; MiniMax shows a code to confirm', async ({
  application,
  providers: _providers,
}) => {
  await application.start({ TERNWICK_REPO_ROOT: EARLIER_RUNTIME })
  const heard = await listenToEvents('oauth:')
  const google = nextPage(application, () => void start('google'))
  expect(await decide(await google, 'approved')).toContain('Gemini CLI OAuth complete')
  await expect.poll(() => heard.at(-1)?.name).toBe('oauth:success')
  expect(tokensOf(application, 'main', 'google-gemini-cli:default')).toMatchObject({
    email: 'mira@kelvane.test',
    projectId: 'kelvane-trial-42',
  })

  const minimax = await nextPage(application, () => void start('minimax-portal'))
  const { verificationUri, userCode } = heard.find(({ name }) => name === 'oauth:code')?.data ?? {}
  expect(verificationUri).toBe(minimax)
  expect(await (await fetch(minimax)).text()).toContain(userCode)
  await decide(minimax, 'approved')
  await expect
    .poll(() => heard.at(-1))
    .toMatchObject({
      name: 'oauth:success',
      data: { accountId: 'minimax-portal' },
    })
  expect(await callHostApi('GET', 'provider-accounts')).toMatchObject([
    { vendorId: 'google', authMode: 'oauth_browser', metadata: { email: 'mira@kelvane.test' } },
    // Here no dialog makes the account the default.
    { vendorId: 'minimax-portal', authMode: 'oauth_device', isDefault: true },
  ])
  expect(JSON.parse(application.read('.openclaw/openclaw.json'))).toMatchObject({
    agents: { defaults: { model: { primary: 'minimax-portal/MiniMax-M2.7' } } },
  })
})

test('a sign-in that is cancelled leaves nothing behind, and the next one works at once', async ({
  application,
  providers,
}) => {
  await application.start({ TERNWICK_REPO_ROOT: EARLIER_RUNTIME })
  const heard = await listenToEvents('oauth:')
  for (const provider of ['openai', 'google', 'minimax-portal', 'openai', 'google']) {
    await nextPage(application, () => void start(provider))
    await cancel()
  }
  // Nothing is cancelled here: the second sign-in replaces the first.
  const abandoned = await nextPage(application, () => void start('google'))
  const page = await nextPage(application, () => void start('google'))
  expect(await decide(abandoned, 'declined')).toContain('Session expired')
  expect(await decide(page, 'declined')).toBe('Authentication failed: access_denied')
  const isOver = ({ name }: { name: string }) => ['oauth:success', 'oauth:error'].includes(name)
  await expect
    .poll(() => heard.filter(isOver))
    .toEqual([
      {
        name: 'oauth:error',
        data: { provider: 'google', accountId: 'google', message: 'OAuth error: access_denied' },
      },
    ])
  expect(await callHostApi('GET', 'provider-accounts')).toEqual([])

  providers.faults.push({ match: 'openai/oauth/token', body: '<h1>Welcome to our hotel</h1>' })
  await decide(await nextPage(application, () => start('openai')), 'approved')
  await expect.poll(() => heard.at(-1)?.data.message).toBe('OpenAI token response missing fields')
  await decide(await nextPage(application, () => start('openai')), 'approved')
  await expect.poll(() => heard.at(-1)?.name).toBe('oauth:success')
})

test('the page tells what to do next, and a sign-in whose dialog was closed doesn’t disturb the next dialog', async ({
  application,
  providers: _providers,
}) => {
  const page = await startAt(application, '/models')
  await button(page, 'Add Your First Provider').click()
  await button(page, 'OpenAI').click()
  await page.getByRole('tab', { name: 'OAuth Sign-In' }).click()
  const forgotten = await nextPage(application, () => button(page, 'Sign In via Browser').click())
  await button(page, 'Close').last().click()

  await button(page, 'Add Provider').click()
  await button(page, 'Anthropic').click()
  const key = page.getByRole('textbox', { name: 'API Key' })
  await key.fill('half a ke')
  await decide(forgotten, 'approved')
  // The list lies behind the open dialog, and so counts as hidden.
  const accounts = page.getByRole('listitem', { includeHidden: true })
  await expect(accounts.filter({ hasText: 'OAuth Browser' })).toBeAttached()
  await expect(key).toHaveValue('half a ke')

  await button(page, 'Change Provider').click()
  await button(page, 'MiniMax (Global)').click()
  const declined = await nextPage(application, () => page.keyboard.press('Enter'))
  await expect(page.getByText('Approve Login')).toBeVisible()
  await decide(declined, 'declined')
  await expect(page.getByRole('alert')).toContainText('Authentication Failed')
  await button(page, 'Try Again').click()
  const name = page.getByRole('textbox', { name: 'Display Name' })
  await name.fill('At home')
  const approved = await nextPage(application, () => button(page, 'Sign In via Browser').click())
  const code = page.getByText(approved.split('/').at(-1) ?? '')
  await expect(code).toBeVisible()
  // The sign-in has taken the name along, and goes on behind the other tab.
  await expect(name).not.toBeEditable()
  await page.getByRole('tab', { name: 'API Key' }).click()
  await expect(code).toBeHidden()
  await decide(approved, 'approved')
  await expect(page.getByText('Provider Added')).toBeVisible()
  await expect(accounts.filter({ hasText: 'OAuth Device' })).toContainText(/At home.*Default/)
})

test('a sign-in that the agents can’t get yet is listed, and theirs after the next start', async ({
  application,
  providers: _providers,
}) => {
  const page = await startAt(application, '/models')
  // The runtime can't make its database here.
  const obstacle = join(application.home, '.openclaw/database')
  writeFileSync(obstacle, '')
  await button(page, 'Add Your First Provider').click()
  await button(page, 'OpenAI').click()
  await page.getByRole('tab', { name: 'OAuth Sign-In' }).click()
  await decide(await nextPage(application, () => button(page, 'Sign In via Browser').click()), 'approved')
  await expect(page.getByRole('alert')).toContainText('The change takes effect when the gateway next starts.')
  await button(page, 'Close').last().click()
  await expect(page.getByRole('listitem').filter({ hasText: 'OAuth Browser' })).toBeVisible()
  rmSync(obstacle)
  await callHostApi('POST', 'gateway/start')
  expect(application.read('.openclaw/database/credentials.json')).toContain(
    '"openai:default":{"type":"oauth"',
  )
})

test('where agents can’t use a sign-in at Google, the page says so before anybody signs in, and after', async ({
  application,
  providers: _providers,
}) => {
  let page = await startAt(application, '/models')
  await button(page, 'Add Your First Provider').click()
  await button(page, 'Google').click()
  await page.getByRole('tab', { name: 'OAuth Sign-In' }).click()
  const advice = 'Agents can’t use a sign-in at Google. Add an API key instead.'
  await expect(page.getByRole('tabpanel')).toContainText(advice)
  await expect(button(page, 'Sign In via Browser')).toHaveCount(0)
  const heard = await listenToEvents('oauth:')
  await start('google')
  await expect.poll(() => heard.at(-1)?.data.message).toBe("Agents can't use a sign-in at Google")

  await application.quit()
  page = await application.start({ TERNWICK_REPO_ROOT: EARLIER_RUNTIME })
  await decide(await nextPage(application, () => void start('google')), 'approved')
  const google = () => page.getByRole('listitem').filter({ hasText: 'Google Gemini' })
  await goTo(page, '/models')
  await expect(google()).toContainText('Configured')
  await application.quit()
  page = await application.start()
  await goTo(page, '/models')
  await expect(google()).toContainText(advice)
  await google().hover()
  await google().getByRole('button', { name: 'Edit API Key' }).click()
  await page.getByRole('textbox', { name: 'Replace API Key' }).fill(MODEL_KEY)
  await button(page, 'Save').click()
  await expect(google()).toContainText('Configured')
})

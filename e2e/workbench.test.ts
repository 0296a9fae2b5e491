import type { Page } from '@playwright/test'
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { holdBack } from '../standins/cloud/control'
import { MODEL_KEY } from '../standins/providers/model-keys'
import { setMoods } from '../standins/runtime/moods'
import { deliver, expect } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, compose, entry, field, startAt, wide } from './people'
import { test } from './providers'

/** From now on the page gets the local HTTP API's answers to this method a second later. */
const answerLate = (page: Page, method: string) =>
  page.evaluate(wanted => {
    type Invoke = (channel: string, call?: { method?: string }) => Promise<unknown>
    const { ipc } = window.bridge as unknown as { ipc: { invoke: Invoke } }
    const invoke: Invoke = async (channel, call) => {
      const answer = await ipc.invoke(channel, call)
      if (call?.method === wanted) await new Promise(resolve => setTimeout(resolve, 1000))
      return answer
    }
    Object.assign(window, { bridge: { ...window.bridge, ipc: { ...ipc, invoke } } })
  }, method)

test('a provider is added with a valid key, changed and deleted', async ({ application, providers }) => {
  const page = await startAt(application, '/models')
  await button(page, 'Add Your First Provider').click()
  await button(page, 'Custom').click()
  await field(page, 'API Key').fill(MODEL_KEY)
  await field(page, 'Model ID').fill('qwen3')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Enter the base URL')).toBeVisible()
  await button(page, 'Change Provider').click()
  await button(page, 'OpenAI').click()
  await field(page, 'API Key').fill('wrong')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Invalid API key')).toBeVisible()
  expect(await callHostApi('GET', 'provider-accounts')).toEqual([])

  // The answer comes only after the dialog was closed.
  await field(page, 'API Key').fill(MODEL_KEY)
  const accept = holdBack(providers, {})
  await page.keyboard.press('Enter')
  await button(page, 'Close').last().click()
  await expect.poll(() => providers.requests.length).toBe(2)
  await deliver(page, accept)
  expect(await callHostApi('GET', 'provider-accounts')).toEqual([])

  await button(page, 'Add Provider').click()
  await button(page, 'OpenAI').click()
  await field(page, 'API Key').fill(MODEL_KEY)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Provider Added')).toBeVisible()
  const openai = entry(page, 'OpenAI')
  await expect(openai).toContainText('Default')
  await expect(openai).toContainText('Configured')

  await openai.hover()
  await openai.getByRole('button', { name: 'Edit API Key' }).click()
  await button(page, 'Fallback Settings').click()
  await field(page, 'Same-Provider Fallback IDs').fill('gpt-5.4-mini\n\ngpt-5.4-mini')
  await field(page, 'Replace API Key').fill('wrong')
  await button(page, 'Save').click()
  await expect(page.getByText('Invalid API key')).toBeVisible()
  await field(page, 'Replace API Key').fill('')
  await button(page, 'Save').click()
  await expect(page.getByText('Provider Updated')).toBeVisible()
  await expect(button(page, 'Save')).toBeHidden()
  await expect(openai).toContainText('Fallback Settings: gpt-5.4-mini')

  // The user goes on to another account while a key is being checked.
  await callHostApi('POST', 'provider-accounts', {
    account: { id: 'qwen', vendorId: 'ollama', label: 'Qwen at home' },
  })
  await page.reload()
  await openai.hover()
  await openai.getByRole('button', { name: 'Edit API Key' }).click()
  await field(page, 'Replace API Key').fill('kelvane-other')
  const refuse = holdBack(providers, {})
  await button(page, 'Save').click()
  await field(page, 'Replace API Key').pressSequentially('!')
  await expect(field(page, 'Replace API Key')).toHaveValue('kelvane-other')
  await entry(page, 'Qwen at home').hover()
  await entry(page, 'Qwen at home').getByRole('button', { name: 'Edit API Key' }).click()
  refuse()
  await expect(page.getByText('OpenAI: Invalid API key')).toBeVisible()
  await button(page, 'Cancel').click()

  await openai.getByRole('button', { name: 'Delete Provider' }).click()
  await button(page, 'Cancel').click()
  await expect(openai).toBeVisible()
  await openai.hover()
  await openai.getByRole('button', { name: 'Delete Provider' }).click()
  await button(page, 'Delete').click()
  await expect(openai).toBeHidden()
  await expect(page.getByText('Qwen at home')).toBeVisible()
})

test('Ark’s plan for programmers is added with an address and a model of its own, and given up again', async ({
  application,
  providers,
}) => {
  const page = await startAt(application, '/models')
  const expectUse = (baseUrl: string, model: string) =>
    expect(JSON.parse(application.read('.openclaw/openclaw.json'))).toMatchObject({
      models: { providers: { ark: { baseUrl: `${providers.url}${baseUrl}` } } },
      agents: { defaults: { model: { primary: `ark/${model}` } } },
    })
  await button(page, 'Add Your First Provider').click()
  await button(page, 'ByteDance Ark').click()
  await field(page, 'API Key').fill(MODEL_KEY)
  await page.getByRole('radio', { name: 'Code Plan' }).click()
  await button(page, 'Add Provider').last().click()
  await expect(page.getByText('Provider Added')).toBeVisible()
  expectUse('/ark/api/coding/v3', 'ark-code-latest')

  await entry(page, 'ByteDance Ark').hover()
  await entry(page, 'ByteDance Ark').getByRole('button', { name: 'Edit API Key' }).click()
  await page.getByRole('radio', { name: 'API Key' }).click()
  await field(page, 'Model ID').fill('ep-1')
  await button(page, 'Save').click()
  await expect(page.getByText('Provider Updated')).toBeVisible()
  expectUse('/ark/api/v3', 'ep-1')
})

test('a private key is never shown to the company whose provider somebody has configured', async ({
  application,
  providers,
}) => {
  const company = { baseUrl: `${providers.url}/company/v1`, apiKey: 'sk-company' }
  const configure = (ark: object) => {
    const config = { models: { providers: { openai: company, ark } } }
    writeFileSync(join(application.home, '.openclaw/openclaw.json'), JSON.stringify(config))
  }
  mkdirSync(join(application.home, '.openclaw'), { recursive: true })
  configure(company)
  const page = await startAt(application, '/models')
  await expect(entry(page, 'OpenAI')).toContainText('Configured')
  await button(page, 'Add Provider').click()
  await button(page, 'OpenAI').click()
  await field(page, 'API Key').fill(MODEL_KEY)
  await page.keyboard.press('Enter')
  await expect(page.getByText('Provider Added')).toBeVisible()

  // While the page is open, somebody changes the address; later the user empties its field.
  configure({ ...company, baseUrl: `${providers.url}/moonshot/v1` })
  for (const [asked, change] of [
    ['/moonshot/v1', () => field(page, 'Model ID').fill('ark-code-latest')],
    ['/ark/api/v3', () => field(page, 'Base URL').fill('')],
  ] as const) {
    await entry(page, 'ByteDance Ark').hover()
    await entry(page, 'ByteDance Ark').getByRole('button', { name: 'Edit API Key' }).click()
    await change()
    await field(page, 'Replace API Key').fill(MODEL_KEY)
    await button(page, 'Save').click()
    await expect(button(page, 'Save')).toBeHidden()
    expect(providers.requests.at(-1)).toContain(asked)
  }
  expect(providers.requests.join()).not.toContain('company')
})

test('providers that an earlier version has found are there with their keys, and do what their buttons say', async ({
  application,
}) => {
  const { home } = application
  const keep = (path: string, document: object) => {
    mkdirSync(dirname(join(home, path)), { recursive: true })
    writeFileSync(join(home, path), JSON.stringify(document))
  }
  const at = (name: string) => ({ baseUrl: `https://${name}.test/v1`, apiKey: `sk-${name}` })
  keep('.openclaw/openclaw.json', { models: { providers: { deepseek: at('deepseek'), groq: at('groq') } } })
  const accounts = ['deepseek', 'groq'].map(id => [id, { id, vendorId: 'custom', label: id, model: 'small' }])
  keep('config/Kelvane/pendrix-providers.json', {
    schemaVersion: 2,
    providerAccounts: Object.fromEntries(accounts),
  })
  const config = () => JSON.parse(application.read('.openclaw/openclaw.json')) as object

  const page = await startAt(application, '/models')
  const [deepseek, groq] = [entry(page, 'deepseek'), entry(page, 'groq')]
  for (const provider of [deepseek, groq]) await expect(provider).toContainText('Configured')
  // The choice is stored even if the runtime's file can't have it yet.
  for (const [provider, mode] of [
    [deepseek, 0o400],
    [groq, 0o600],
  ] as const) {
    chmodSync(join(home, '.openclaw/openclaw.json'), mode)
    await provider.hover()
    await provider.getByRole('button', { name: 'Set as Default' }).click()
    await expect(provider).toContainText('Default')
  }
  expect(config()).toMatchObject({
    agents: { defaults: { model: { primary: 'groq/small' } } },
    models: { providers: { deepseek: at('deepseek'), groq: at('groq') } },
  })

  await deepseek.hover()
  await deepseek.getByRole('button', { name: 'Edit API Key' }).click()
  await field(page, 'Base URL').fill('')
  await field(page, 'Replace API Key').fill(MODEL_KEY)
  await button(page, 'Save').click()
  await expect(page.getByText('Enter the base URL')).toBeVisible()
  await button(page, 'Cancel').click()
  await deepseek.hover()
  await deepseek.getByRole('button', { name: 'Edit API Key' }).click()
  await field(page, 'Model ID').fill('qwen3：４b')
  await button(page, 'Save').click()
  await expect(button(page, 'Save')).toBeHidden()
  expect(config()).toMatchObject({ models: { providers: { deepseek: { models: [{ id: 'qwen3:4b' }] } } } })
  await deepseek.hover()
  await deepseek.getByRole('button', { name: 'Delete Provider' }).click()
  await button(page, 'Delete').click()
  await expect(page.getByText('Provider Deleted')).toBeVisible()
  await page.reload()
  await expect(groq).toBeVisible()
  await expect(deepseek).toBeHidden()
  expect(config()).not.toHaveProperty('models.providers.deepseek')
})

test('what the agents have used is shown by model and by day', async ({ application }) => {
  const folder = join(application.home, '.openclaw/agents/main/sessions')
  mkdirSync(folder, { recursive: true })
  const call = (daysAgo: number, message: object) =>
    JSON.stringify({
      timestamp: new Date(Date.now() - daysAgo * 86_400_000).toISOString(),
      message: { role: 'assistant', ...message },
    })
  const lines = [
    ...Array.from({ length: 6 }, () => call(1, { model: 'qwen3', usage: { input: 10, output: 5 } })),
    call(2, { model: 'gpt-5.4', usage: { total: 100_000 }, content: 'Three points' }),
    call(400, { model: 'gpt-5.4', usage: { total: 77 } }),
    call(1, { model: 'delivery-mirror', usage: { total: 9 } }),
  ]
  writeFileSync(join(folder, 'one.jsonl'), lines.join('\n'))

  const page = await startAt(application, '/models')
  const groups = page.getByRole('listitem').filter({ hasText: 'Total Tokens' })
  // Before the gateway runs, and after.
  await expect(groups.first()).toContainText('gpt-5.4')
  await startGateway()
  await expect(groups.first()).toContainText('gpt-5.4')
  await page.getByRole('radio', { name: 'All' }).click()
  await page.getByRole('radio', { name: 'By time' }).click()
  // The oldest usage, of more than a year ago.
  await expect(groups.first()).toContainText('Total Tokens: 77')
  await button(page, 'Next').focus()
  while (await button(page, 'Next').isEnabled()) await page.keyboard.press('Enter')
  await expect(button(page, 'Previous')).toBeFocused()
  await expect(page.getByTestId('token-usage-entry').last()).toBeVisible()
  await expect(button(page, 'View Details')).toBeHidden()
})

test('what the runtime’s own talks have used is known as soon as the gateway runs', async ({
  application,
}) => {
  const page = await startAt(application, '/models')
  const usage = page.locator('.usage')
  await expect(usage).toContainText('Gateway is not running.')
  await startGateway()
  await expect(usage).toContainText('no-model')
  await expect(usage.getByTestId('token-usage-entry').first()).toContainText('kelvane • main')
})

test('an agent is made, named and reached through a bot that the platform knows', async ({
  application,
  providers: _platforms,
}) => {
  const page = await startAt(application, '/agents')
  await startGateway()
  await answerLate(page, 'POST')
  await button(page, 'Add Agent').click()
  await page.keyboard.type(' Dock 4 ')
  await page.keyboard.press('Enter')
  // The answer comes while the user names the next agent.
  await button(page, 'Cancel').click()
  await button(page, 'Add Agent').click()
  await page.keyboard.type('Dock 7')
  await expect(page.getByText('Agent created')).toBeVisible()
  await expect(field(page, 'Agent name')).toHaveValue('Dock 7')
  await button(page, 'Cancel').click()
  const dock = entry(page, 'Dock 4')
  await expect(dock).toContainText('Channels: None')

  await page.getByRole('link', { name: 'Channels' }).click()
  await page.getByRole('button', { name: /^Telegram/ }).click()
  await field(page, 'Bot Token').fill('1:wrong')
  await expect(button(page, 'Save and Connect')).toBeDisabled()
  await field(page, 'Allowed user IDs').fill('7')
  await button(page, 'Save and Connect').click()
  await expect(page.getByText('The credentials were refused')).toBeVisible()
  // The check of this token is still under way when the user types the right one.
  await button(page, 'Validate Configuration').click()
  await field(page, 'Bot Token').focus()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText('110201543:kelvane-trial')
  await expect(button(page, 'Validate Configuration')).toBeVisible()
  await expect(page.getByText('The credentials were refused')).toBeHidden()
  await button(page, 'Validate Configuration').click()
  await expect(page.getByText('Bot: @kelvane_trial_bot')).toBeVisible()
  await button(page, 'Save and Connect').click()
  await expect(page.getByText('Channel Telegram saved')).toBeVisible()
  const telegram = entry(page, 'Telegram')
  await expect(telegram).toContainText('Primary account')
  // The gateway needs a moment to connect the bot, and tells the page when it has.
  await expect(telegram.getByText('Connected', { exact: true })).toBeAttached()

  await telegram.getByRole('button', { name: 'Edit' }).click()
  await expect(field(page, 'Allowed user IDs')).toHaveValue('7')
  // Somebody else lets another user in while the form is open.
  const changed = { channelType: 'telegram', accountId: 'default', config: { allowedUsers: '8' } }
  await callHostApi('POST', 'channels/config', changed)
  await button(page, 'Update and Reconnect').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  const config = () => JSON.parse(application.read('.openclaw/openclaw.json')) as object
  expect(config()).toMatchObject({ channels: { telegram: { allowFrom: ['8'] } } })

  await telegram.getByRole('button', { name: 'Edit' }).click()
  await field(page, 'Allowed user IDs').fill('９，10')
  await callHostApi('DELETE', 'channels/config/telegram?accountId=default')
  await button(page, 'Update and Reconnect').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  const account = { botToken: '110201543:kelvane-trial', allowFrom: ['9', '10'] }
  expect(config()).toMatchObject({ channels: { telegram: account } })

  await telegram.hover()
  await telegram.getByRole('button', { name: 'Add Account' }).click()
  await field(page, 'Account ID').fill('sales')
  await field(page, 'Bot Token').fill('110201543:kelvane-trial')
  await field(page, 'Allowed user IDs').fill('7')
  await button(page, 'Save and Connect').click()
  const refusal = page.getByRole('dialog').getByRole('alert')
  await expect(refusal).toContainText('Another agent already uses this bot')
  await page.keyboard.press('Escape')
  await expect(field(page, 'Bot Token')).toHaveValue('110201543:kelvane-trial')
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()

  await telegram.getByRole('combobox', { name: 'Bind Agent' }).click()
  await page.getByRole('option', { name: 'Dock 4' }).click()
  await expect(page.getByText('Account binding updated')).toBeVisible()
  await page.getByRole('link', { name: 'Agents' }).click()
  await expect(dock).toContainText('Channels: Telegram · Main account')
  await dock.hover()
  await dock.getByRole('button', { name: 'Settings' }).click()
  await field(page, 'Agent name').fill('Dock 5')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Dock 5 settings')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()

  await page.getByRole('link', { name: 'Channels' }).click()
  await answerLate(page, 'DELETE')
  const answering = telegram.getByRole('combobox', { name: 'Bind Agent' })
  await answering.click()
  await page.getByRole('option', { name: 'Unbound' }).click()
  // While the choice is being saved, nobody can make another one.
  await expect(answering).toBeDisabled()
  await expect(answering).toHaveText('Unbound')
  await expect(answering).toBeEnabled()
  expect(config()).not.toHaveProperty('bindings')
  await telegram.hover()
  await telegram.getByRole('button', { name: 'Delete Channel' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(page.getByText('Channel deleted')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Telegram/ })).toBeVisible()
  expect(application.read('.openclaw/openclaw.json')).not.toContain('kelvane-trial')
  await page.getByRole('link', { name: 'Agents' }).click()
  const renamed = entry(page, 'Dock 5')
  await renamed.hover()
  await renamed.getByRole('button', { name: 'Delete Agent' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(renamed).toBeHidden()
})

test('a bot that is added beside another channel is connected at once, through the user’s proxy', async ({
  application,
  providers: _platforms,
}) => {
  const config = { plugins: { allow: ['own-plugin'] }, channels: { discord: { token: 'kelvane-trial' } } }
  mkdirSync(join(application.home, '.openclaw'), { recursive: true })
  writeFileSync(join(application.home, '.openclaw/openclaw.json'), JSON.stringify(config))
  const page = await startAt(application, '/channels')
  await callHostApi('PUT', 'settings', { proxyEnabled: true, proxyServer: '127.0.0.1:9' })
  await startGateway()
  await expect(entry(page, 'Discord').getByText('Connected', { exact: true })).toBeAttached()

  await page.getByRole('button', { name: /^Telegram/ }).click()
  await field(page, 'Bot Token').fill('110201543:kelvane-trial')
  await field(page, 'Allowed user IDs').fill('7')
  await button(page, 'Save and Connect').click()
  await expect(entry(page, 'Telegram').getByText('Connected', { exact: true })).toBeAttached()
  const stored = JSON.parse(application.read('.openclaw/openclaw.json')) as object
  expect(stored).toMatchObject({ channels: { telegram: { proxy: 'http://127.0.0.1:9' } } })
})

test('the main agent can’t be deleted, also when another one is the default', async ({ application }) => {
  const list = [{ id: 'main' }, { id: 'dock-4', name: 'Dock 4', default: true }]
  mkdirSync(join(application.home, '.openclaw'), { recursive: true })
  writeFileSync(join(application.home, '.openclaw/openclaw.json'), JSON.stringify({ agents: { list } }))
  const page = await startAt(application, '/agents')
  await entry(page, 'Main Agent').hover()
  await expect(button(page, 'Delete Agent')).toHaveCount(1)
  await button(page, 'Delete Agent').click()
  await button(page, 'Delete').click()
  await expect(page.getByText('Failed to delete the agent: The main agent cannot be deleted')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('skills are installed, given a key, switched together and removed', async ({ application }) => {
  const page = await startAt(application, '/skills')
  await expect(page.getByText('Gateway is not running. Skills are unavailable.')).toBeVisible()
  await expect(page.getByText('No skills available')).toBeHidden()
  const install = async (slug: string, search = '') => {
    await button(page, 'Install Skill').click()
    await page.getByRole('dialog').getByRole('searchbox').fill(search)
    const result = page.getByRole('listitem').filter({ hasText: slug })
    await result.getByRole('button', { name: 'Install' }).click()
    await expect(result.getByRole('button', { name: 'Uninstall' })).toBeVisible()
    await page.keyboard.press('Escape')
  }
  await install('parcel-tracking')
  const incomplete = page.getByText('Skill Installed: Gateway is not running.')
  await expect(incomplete).toBeVisible()
  await button(page, 'Dismiss').click()
  await expect(incomplete).toBeHidden()
  setMoods({ startMs: 3000 }, join(application.home, 'tmp'))
  const starting = startGateway()
  await expect(page.getByText('Gateway is starting…')).toBeVisible()
  await starting
  await install('route-planner', wide('route'))
  const switches = page.getByRole('switch')
  await expect(switches).toHaveCount(2)
  await button(page, 'Disable All Visible').click()
  await expect(page.getByText('2 Skills Disabled')).toBeVisible()
  await page.getByRole('searchbox').fill('letters')
  await button(page, 'Clear').click()
  await compose(page, 'par', wide('parcel'))
  await switches.click()
  await expect(page.getByText('Skill Enabled')).toBeVisible()

  await button(page, 'Parcel tracking').click()
  await expect(page.getByRole('dialog')).toBeFocused()
  await field(page, 'API Key').fill('key-1')
  await button(page, 'Add Variable').click()
  await field(page, 'Key (e.g. BASE_URL)').fill(' ＢＡＳＥ ')
  await field(page, 'Value').fill('parcels.test')
  const path = join(application.home, '.openclaw/openclaw.json')
  const config = readFileSync(path, 'utf8')
  writeFileSync(path, `${config},`)
  await button(page, 'Save Configuration').click()
  // The toast lies over the dialog, which stays open with what was typed.
  await button(page, 'Dismiss').click()
  await expect(page.getByText('Failed to Save Configuration')).toBeHidden()
  writeFileSync(path, config)
  const save = async () => {
    await button(page, 'Save Configuration').click()
    await expect(page.getByText('Configuration Saved')).toBeVisible()
    await expect(page.getByText('Configuration Saved')).toBeHidden()
    return JSON.parse(readFileSync(path, 'utf8'))
  }
  const saved = await save()
  const { 'parcel-tracking': entry } = saved.skills.entries
  expect(entry).toMatchObject({ apiKey: 'key-1', env: { BASE: 'parcels.test' } })
  // The user goes on by hand, beside the open form.
  entry.env = { BASE: 'eu.parcels.test', REGION: '华东📦' }
  writeFileSync(path, JSON.stringify(saved))
  await field(page, 'API Key').fill('key-2')
  expect((await save()).skills.entries['parcel-tracking']).toEqual({ ...entry, apiKey: 'key-2' })
  await button(page, 'Uninstall').click()
  await expect(page.getByText(/Its folder will be deleted/)).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(button(page, 'Uninstall')).toBeFocused()
  await page.keyboard.press('Enter')
  await button(page, 'Delete').click()
  await expect(page.getByText('Skill Uninstalled')).toBeVisible()
  await expect(page.getByText('Try a different search term')).toBeVisible()
})

test('the bin beside a skill of the registry never deletes a copy that the user has changed', async ({
  application,
}) => {
  const page = await startAt(application, '/skills')
  const slug = 'parcel-tracking'
  await callHostApi('POST', 'clawhub/install', { slug })
  const copy = join(application.home, '.openclaw/skills/my-parcels/SKILL.md')
  mkdirSync(dirname(copy))
  writeFileSync(copy, `---\nname: ${slug}\n---\n**查询：**只看我自己的包裹📦`)
  await startGateway()
  await button(page, 'Install Skill').click()
  const result = page.getByRole('dialog').getByRole('listitem').filter({ hasText: slug })
  await result.getByRole('button', { name: 'Uninstall' }).click()
  await expect(page.getByText('uninstall “Parcel tracking”')).toBeVisible()

  // Another program is faster, and below the question the list is loaded anew.
  await callHostApi('POST', 'clawhub/uninstall', { slug })
  await callHostApi('POST', 'gateway/restart')
  await expect(page.getByText('Installed', { exact: true })).toBeVisible()
  await button(page, 'Delete').click()
  await expect(page.getByText(`Failed to Uninstall: The skill "${slug}" isn’t installed`)).toBeVisible()
  await expect(result.getByText('Installed', { exact: true })).toBeVisible()
  expect(existsSync(copy)).toBe(true)
})

test('a configuration with a stray comma is told on every page, and nobody writes over it', async ({
  application,
  providers: _providers,
}) => {
  const page = await startAt(application, '/agents')
  await startGateway()
  await callHostApi('POST', 'agents', { name: 'Dock 4' })
  const path = join(application.home, '.openclaw/openclaw.json')
  const config = readFileSync(path, 'utf8')
  const broken = config.replace(/}\s*$/, ',}')
  writeFileSync(path, broken)
  await page.reload()
  const reason = `${path} isn’t valid JSON. Correct it in an editor, then try again.`
  for (const name of ['Agents', 'Channels', 'Skills', 'Models']) {
    await page.getByRole('link', { name }).click()
    await expect(page.getByText(reason)).toBeVisible()
  }

  await button(page, 'Add Provider').click()
  await button(page, 'OpenAI').click()
  await field(page, 'API Key').fill(MODEL_KEY)
  await page.keyboard.press('Enter')
  await expect(page.getByText(`Failed to add provider: ${reason}`)).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(field(page, 'API Key')).toHaveValue(MODEL_KEY)
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await page.getByRole('link', { name: 'Agents' }).click()
  await button(page, 'Add Agent').click()
  await page.keyboard.type('Dock 5')
  await page.keyboard.press('Enter')
  await expect(page.getByText(`Failed to create the agent: ${reason}`)).toBeVisible()
  await button(page, 'Cancel').click()
  expect(readFileSync(path, 'utf8')).toBe(broken)

  writeFileSync(path, config)
  await button(page, 'Refresh').click()
  await expect(entry(page, 'Dock 4')).toBeVisible()
  await expect(page.getByText(reason, { exact: true })).toBeHidden()
})

import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { MODEL_KEY } from '../standins/providers/model-keys'
import { startProviders } from '../standins/providers/server'
import { expect, test, type Application } from './application'
import { callHostApi } from './host-api'
import { button, startAt } from './people'

test('a key is checked and stored, and outlives a restart', async ({ application }) => {
  const providers = await startProviders()
  const baseUrl = `${providers.url}/moonshot/v1`
  const page = await application.start()
  const check = (apiKey: string) =>
    callHostApi('POST', 'providers/validate', { providerId: 'moonshot', apiKey, options: { baseUrl } })
  expect(await check(' ')).toMatchObject({ valid: false, error: 'API key is required' })
  expect(await check('sk-wrong')).toMatchObject({ valid: false, error: 'Invalid API key' })
  providers.faults.push({ times: 2, body: '<h1>Sign in to the hotel</h1>' })
  expect(await check(MODEL_KEY)).toMatchObject({ valid: false })
  expect(await check(MODEL_KEY)).toMatchObject({ valid: true })
  await providers.close()

  const account = { id: 'moonshot-1', vendorId: 'moonshot', label: 'Work' }
  const listed = { ...account, hasKey: true, keyMasked: 'sk-k********rial' }
  expect(await callHostApi('POST', 'provider-accounts', { account, apiKey: MODEL_KEY })).toMatchObject({
    success: true,
    account,
  })
  expect(await callHostApi('GET', 'provider-accounts')).toMatchObject([listed])
  expect(await callHostApi('PUT', 'provider-accounts/nobody', {})).toEqual({
    success: false,
    error: 'Provider account not found',
  })
  expect(await callHostApi('GET', 'providers/moonshot-1/api-key')).toMatchObject({ success: false })
  // Only the application's own pages get the key.
  const own = await page.evaluate(() =>
    window.bridge.ipc.invoke('hostapi:fetch', { path: '/api/providers/moonshot-1/api-key' }),
  )
  expect(own).toMatchObject({ data: { json: { apiKey: MODEL_KEY } } })

  await application.quit()
  await application.start()
  expect(await callHostApi('GET', 'provider-accounts')).toMatchObject([listed])
  expect(application.log() + application.output).not.toContain(MODEL_KEY)
})

test('a trial build sends no key to a real provider: the stand-in knows every type', async ({
  application,
}) => {
  const providers = await startProviders()
  await application.start()
  const types = (await callHostApi('GET', 'provider-vendors')) as {
    id: string
    envVar?: string
    codePlanPresetBaseUrl?: string
  }[]
  const withAddress = types.filter(({ id, envVar }) => envVar && id !== 'custom')
  expect(withAddress).not.toEqual([])
  const plans = types.flatMap(({ id, codePlanPresetBaseUrl: baseUrl }) => (baseUrl ? [{ id, baseUrl }] : []))
  for (const { id, ...options } of [...withAddress.map(({ id }) => ({ id })), ...plans]) {
    const check = (apiKey: string) =>
      callHostApi('POST', 'providers/validate', { providerId: id, apiKey, options })
    expect(await check(MODEL_KEY), id).toMatchObject({ valid: true })
    expect(await check('sk-wrong'), id).toMatchObject({ valid: false })
  }
  await providers.close()
})

test('pages change the same accounts through the request channel', async ({ application }) => {
  const page = await application.start()
  const ask = (action: string, payload: unknown) =>
    page.evaluate(
      request => window.bridge.ipc.invoke('app:request', { id: '1', module: 'provider', ...request }),
      {
        action,
        payload,
      },
    )
  const config = {
    id: 'openai',
    name: 'Mine',
    type: 'openai',
    model: 'gpt-5.4',
    createdAt: '',
    updatedAt: '',
  }
  expect(await ask('save', [config, 'sk-1'])).toMatchObject({ ok: true, data: { success: true } })
  expect(await ask('updateWithKey', { providerId: 'openai', updates: { name: 'Ours' } })).toMatchObject({
    data: { success: true },
  })
  expect(await ask('setDefault', 'openai')).toMatchObject({ data: { success: true } })
  expect(await ask('list', undefined)).toMatchObject({
    data: [{ name: 'Ours', type: 'openai', model: 'gpt-5.4', hasKey: true }],
  })
  expect(await ask('updateWithKey', ['nobody', {}])).toMatchObject({
    data: { success: false, error: 'Provider not found' },
  })
  expect(await ask('setApiKey', ['openai'])).toMatchObject({ ok: false, error: { code: 'VALIDATION' } })
  // The old request channels answer the same, and log that they are still used.
  expect(await page.evaluate(() => window.bridge.ipc.invoke('provider:get', 'openai'))).toMatchObject({
    name: 'Ours',
  })
  await expect.poll(() => application.log()).toContain('Legacy IPC channel "provider:get" is deprecated.')
  expect(JSON.parse(application.read('.openclaw/openclaw.json'))).toMatchObject({
    agents: { defaults: { model: { primary: 'openai/gpt-5.4' } } },
  })
  expect(await ask('delete', { providerId: 'openai' })).toMatchObject({ data: { success: true } })
  expect(await callHostApi('GET', 'providers')).toEqual([])
})

/** Asks the default model as the agent runtime does. */
async function askDefaultModel(application: Application): Promise<unknown> {
  const { agents, models } = JSON.parse(application.read('.openclaw/openclaw.json'))
  const [provider, ...model] = agents.defaults.model.primary.split('/')
  const known = JSON.parse(application.read('.openclaw/agents/main/agent/models.json')).providers[provider]
  const answer = await fetch(`${models.providers[provider].baseUrl}/chat/completions`, {
    method: 'POST',
    headers: { authorization: `Bearer ${known.apiKey}`, 'content-type': 'application/json' },
    body: JSON.stringify({ model: model.join('/'), messages: [{ role: 'user', content: '你好' }] }),
  })
  return answer.json()
}

test('accounts that an earlier version has found or copied can be changed, used and deleted', async ({
  application,
}) => {
  const providers = await startProviders()
  const put = (path: string, content: object) => {
    const file = join(application.home, path)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, JSON.stringify(content))
  }
  const gateway = '公司网关'
  const ollama = 'ollama-1a2b3c4d-5e6f-4a7b-8c9d-0e1f2a3b4c5d'
  const ollamaKey = 'ollama-ollama1a'
  const entry = (name: string, model: string) => ({
    baseUrl: `${providers.url}/${name}/v1`,
    api: 'openai-completions',
    models: [{ id: model, name: model }],
  })
  const account = (id: string, vendorId: string, label: string, createdAt: string, more: object) => ({
    [id]: {
      id,
      vendorId,
      label,
      createdAt,
      updatedAt: createdAt,
      baseUrl: `${providers.url}/old/v1`,
      ...more,
    },
  })
  const written = { ...entry('gateway', `${gateway}/trial-model`), apiKey: MODEL_KEY }
  const { baseUrl } = written
  put('.openclaw/openclaw.json', {
    models: {
      providers: {
        [gateway]: { ...entry('gateway', 'trial-model'), apiKey: 'sk-by-hand' },
        [`custom-${gateway}`]: entry('gateway', `${gateway}/trial-model`),
        [ollamaKey]: entry('old', 'trial-model'),
      },
    },
    agents: { defaults: { model: { primary: `${gateway}/trial-model` } } },
  })
  put('.openclaw/agents/main/agent/models.json', { providers: { [`custom-${gateway}`]: written } })
  put('config/Kelvane/pendrix-providers.json', {
    schemaVersion: 1,
    providerAccounts: {
      ...account(gateway, 'custom', gateway, '2025-03-04', { baseUrl, model: `${gateway}/trial-model` }),
      ...account(ollama, 'ollama', 'Ollama', '2025-03-05', { model: 'trial-model' }),
      ...account(ollamaKey, 'custom', 'Ollama-ollama1a', '2025-03-06', {}),
    },
    apiKeys: { [gateway]: MODEL_KEY, [ollama]: MODEL_KEY },
  })
  const entries = () => JSON.parse(application.read('.openclaw/openclaw.json')).models.providers

  let page = await startAt(application, '/models')
  const card = (name: string) =>
    page.getByRole('listitem').filter({ has: page.getByRole('heading', { name, exact: true }) })
  await expect(card(gateway)).toContainText('Configured')
  await expect(card('Ollama')).toContainText('Configured')
  await expect(card('Ollama-ollama1a')).toHaveCount(0)

  const isAnswered = { choices: expect.anything() }
  await card(gateway).hover()
  await card(gateway).getByRole('button', { name: 'Set as Default' }).click()
  await expect(card(gateway).getByText('Default', { exact: true })).toBeVisible()
  expect(await askDefaultModel(application)).toMatchObject(isAnswered)

  await card('Ollama').hover()
  await card('Ollama').getByRole('button', { name: 'Edit API Key' }).click()
  await page.getByRole('textbox', { name: 'Base URL' }).fill(`${providers.url}/new/v1`)
  await button(page, 'Save').click()
  await expect.poll(() => entries()[ollamaKey].baseUrl).toBe(`${providers.url}/new/v1`)
  await card('Ollama').hover()
  await card('Ollama').getByRole('button', { name: 'Set as Default' }).click()
  await expect(card('Ollama').getByText('Default', { exact: true })).toBeVisible()
  expect(await askDefaultModel(application)).toMatchObject(isAnswered)

  await application.quit()
  page = await application.start()
  await page.evaluate(() => void (location.hash = '/models'))
  await card('Ollama').hover()
  await card('Ollama').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(card('Ollama')).toHaveCount(0)
  await expect(card(gateway)).toBeVisible()
  expect(Object.keys(entries())).toEqual([gateway, `custom-${gateway}`])
  await providers.close()
})

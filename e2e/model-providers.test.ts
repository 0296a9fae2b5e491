import { MODEL_KEY } from '../standins/providers/model-keys'
import { startProviders } from '../standins/providers/server'
import { expect, test } from './application'
import { callHostApi } from './host-api'

test('a key is checked, stored and given to the agent runtime, and outlives a restart', async ({
  application,
}) => {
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
  expect(application.read('.openclaw/agents/main/agent/auth-profiles.json')).toContain(MODEL_KEY)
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

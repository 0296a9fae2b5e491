import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { MODEL_KEY } from '../../standins/providers/model-keys'
import type { Providers } from '../../standins/providers/server'
import type { Application } from '../application'
import { callHostApi } from '../host-api'

/** Has the agents use the stand-in of a model provider. */
export async function addTrialModel({ url }: Providers): Promise<void> {
  const at = new Date().toISOString()
  const kind = { id: 'gateway', vendorId: 'custom', authMode: 'api_key', apiProtocol: 'openai-completions' }
  const account = { ...kind, label: '公司网关', baseUrl: `${url}/gateway/v1`, model: 'trial-model' }
  const body = { account: { ...account, enabled: true, createdAt: at, updatedAt: at }, apiKey: MODEL_KEY }
  await callHostApi('POST', 'provider-accounts', body)
  await callHostApi('PUT', 'provider-accounts/default', { accountId: 'gateway' })
}

/** Has the runtime ask the stand-in of Telegram. No page offers this setting: users write it by hand. */
export function nameTelegram({ home }: Application, { url }: Providers): void {
  const file = join(home, '.openclaw/openclaw.json')
  const config = JSON.parse(readFileSync(file, 'utf8'))
  config.channels.telegram.apiRoot = `${url}/telegram`
  writeFileSync(file, JSON.stringify(config))
}

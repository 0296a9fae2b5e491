import { beforeEach, expect, test } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { changesOf, draftOf, type AccountDraft } from './account-draft'
import { refusalWords } from './key-words'
import { prepareAccount } from './new-account'
import { buildProviderAccountRows, isOffered } from './provider-accounts'
import { PROVIDER_UI_CATALOGUE } from './provider-catalogue'
import { useProviderStore, type ListedAccount } from './provider-store'

/** The local HTTP API, which keeps accounts and can be told to refuse. */
let accounts: { id: string }[]
let refusals: string[]
fakeService(({ method, path, body }) => {
  if (path === '/api/provider-accounts/default') {
    return method === 'GET' ? { accountId: null } : { success: false, error: 'Error: No disk' }
  }
  if (path === '/api/provider-vendors') return [{ id: 'custom', supportsMultipleAccounts: true }]
  if (method === 'GET') return accounts
  const refusal = refusals.shift()
  const stored = body.account as { id: string }
  if (!refusal?.includes('runtime key')) accounts = [...accounts.filter(({ id }) => id !== stored.id), stored]
  return refusal ? { success: false, error: refusal } : { success: true }
})

const account = (fields: Partial<ListedAccount> = {}): ListedAccount => ({
  id: 'a',
  vendorId: 'custom',
  label: 'A',
  authMode: 'api_key',
  enabled: true,
  isDefault: false,
  createdAt: '',
  updatedAt: '',
  hasKey: true,
  keyMasked: null,
  ...fields,
})

beforeEach(async () => {
  accounts = []
  refusals = []
  await useProviderStore.getState().init()
})

test.each<[string, Partial<ListedAccount>, Partial<AccountDraft>, object]>([
  ['blanks are no change', { model: 'm', baseUrl: 'u' }, { model: ' m ', baseUrl: 'u ' }, {}],
  ['an emptied address takes the stored one away', { baseUrl: 'u' }, { baseUrl: ' ' }, { baseUrl: '' }],
  [
    'the same accounts in another order are the same',
    { fallbackAccountIds: ['b', 'c'] },
    { fallbackAccountIds: ['c', 'b'] },
    {},
  ],
  [
    'models have an order',
    { fallbackModels: ['m', 'n'] },
    { fallbackModels: 'n\n\nm\nn' },
    { fallbackModels: ['n', 'm'] },
  ],
  [
    'a header has one spelling',
    { headers: { 'user-agent': 'old', X: '1' } },
    { userAgent: 'new' },
    { headers: { X: '1', 'User-Agent': 'new' } },
  ],
])('%s', (_what, stored, changes, sent) => {
  const known = account(stored)
  expect(changesOf(known, { ...draftOf(known), ...changes }, { baseUrl: true, model: true })).toEqual(sent)
})

test('the default account comes first, and the runtime has room for one MiniMax', () => {
  const list = ['1', '3', '2'].map(updatedAt => account({ id: updatedAt, updatedAt }))
  expect(buildProviderAccountRows(list, [], '1').map(row => row.account.id)).toEqual(['1', '3', '2'])
  const offered = PROVIDER_UI_CATALOGUE.filter(type =>
    isOffered(type, [account({ vendorId: 'minimax-portal' })], []),
  )
  expect(offered.map(({ id }) => id)).not.toContain('minimax-portal-cn')
})

test.each([
  [undefined, 'Invalid API Key'],
  ['Invalid API key', 'Invalid API Key'],
  ['Error: fetch failed', 'The network can’t be reached. Check your connection.'],
])('a key about which the service says %s: %s', (error, words) => expect(refusalWords(error)).toBe(words))

test('an account whose id can’t be used gets another; one that was stored is the same when it’s added again', async () => {
  const { add } = prepareAccount('custom')
  const fields = { label: 'Office', authMode: 'api_key' } as const
  refusals = [
    'Error: Another account has the runtime key "custom-custom1f" already',
    'Error: EACCES: permission denied, open auth-profiles.json',
  ]
  await expect(add(fields, 'sk-1')).rejects.toThrow('EACCES')
  expect(useProviderStore.getState().accounts).toMatchObject([{ label: 'Office' }])
  const [{ id } = { id: '' }] = accounts
  // Nobody can make it the default; it's there all the same.
  await add(fields, 'sk-1')
  expect(accounts).toMatchObject([{ id }])
})

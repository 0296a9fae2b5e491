import { beforeEach, describe, expect, test } from 'vitest'
import { fakePage, operationReply, takeToasts, type RelayedReply } from './fake-page'
import { i18n } from '../i18n/i18n'
import { cloudRequest, whenTokenRefused } from './cloud'
import { mapCloudUrl, resolveCloudBaseUrl } from './cloud-address'
import { localizeCloudError } from './cloud-errors'
import { tellFailure } from './tell-failure'

let page = fakePage()
let refusedTokens: string[] = []

beforeEach(() => {
  page = fakePage()
  takeToasts()
  refusedTokens = []
  whenTokenRefused(token => refusedTokens.push(token))
})

const NETWORK = 'Network error. Check your internet connection.'

describe('a failure', () => {
  test.each<[string, RelayedReply, string, object]>([
    [
      'a code of the operation',
      operationReply({ status: 10008, msg: '密码错误' }),
      'Incorrect password',
      { businessStatus: 10008, rawMessage: '密码错误' },
    ],
    [
      'a code of the envelope',
      { body: { status: 600, message: 'x' } },
      'Server error',
      { businessStatus: 600 },
    ],
    [
      'a page instead of an answer',
      { status: 404, headers: { 'content-type': 'text/html' }, body: '<h1>404</h1>' },
      'HTTP error: 404',
      { httpStatus: 404 },
    ],
    ['a gateway without its server', { status: 502 }, NETWORK, { httpStatus: 502 }],
    ['malformed JSON', { body: 'oops' }, 'Request failed. Try again later.', {}],
    ['a failed connection', { failure: 'TypeError: fetch failed' }, NETWORK, {}],
    [
      'a timeout in the service process',
      { failure: 'TimeoutError: The operation was aborted due to timeout' },
      'Request timed out. Try again later.',
      {},
    ],
  ])('(%s) shows one toast and is marked as handled', async (_name, reply, text, marks) => {
    page.cloud = () => reply
    await expect(cloudRequest({ url: '/x' })).rejects.toMatchObject({ handled: true, ...marks })
    expect(takeToasts()).toEqual([text])
  })

  test('shows no toast when the caller tells the user itself', async () => {
    page.cloud = () => operationReply({ status: 10008 })
    const failure = await cloudRequest({ url: '/x', showError: false }).catch((error: unknown) => error)
    expect(failure).not.toHaveProperty('handled', true)
    expect(takeToasts()).toEqual([])
  })

  test('of the network is one toast, whether the client or its caller tells the user', async () => {
    page.cloud = () => ({ failure: 'fetch failed' })
    for (const showError of [true, false]) await cloudRequest({ url: '/x', showError }).catch(tellFailure)
    expect(takeToasts()).toEqual([NETWORK])
  })

  test('of the network shows one toast, however many requests fail', async () => {
    page.navigator.onLine = false
    await Promise.allSettled([1, 2, 3].map(() => cloudRequest({ url: '/x' })))
    expect(takeToasts()).toEqual([NETWORK])
    expect(page.requests).toEqual([])
  })

  test('by a timeout is told as a timeout', async () => {
    page.cloud = () => new Promise(() => undefined)
    await expect(cloudRequest({ url: '/x', timeout: 5 })).rejects.toThrow('timeout')
    expect(takeToasts()).toEqual(['Request timed out. Try again later.'])
    expect(page.requests[0]?.timeoutMs).toBe(5) // the service process gives up too
  })
})

test.each<[string, RelayedReply]>([
  ['HTTP', { status: 401, body: {} }],
  ['envelope', { body: { status: 401 } }],
  ['operation', operationReply({ status: 401 })],
])('a token refused at the level of the %s is reported without a toast', async (_level, reply) => {
  page.storage.set('token', 'old')
  page.cloud = () => reply
  await expect(cloudRequest({ url: '/x', showError: false })).rejects.toMatchObject({ handled: true })
  expect(refusedTokens).toEqual(['old'])
  expect(takeToasts()).toEqual([])
})

test.each([
  ['a guard against scripts', ')]}\'\n{"status":0}'],
  ['a byte-order mark', '\uFEFF{"status":0}'],
])('%s before the JSON is skipped', async (_name, body) => {
  page.cloud = () => ({ body })
  expect(await cloudRequest({ url: '/x' })).toEqual({ status: 0 })
})

test('a query leaves out absent values, and only a GET has one', async () => {
  await cloudRequest({ url: '/x', params: { a: 1, b: undefined } })
  await cloudRequest({ url: '/x', method: 'post', params: { a: 1 }, data: { c: 2 } })
  expect(page.requests.map(({ url, body }) => [new URL(url).search, body])).toEqual([
    ['?a=1', null],
    ['', '{"c":2}'],
  ])
})

test('error messages are in the page’s present language', async () => {
  expect(localizeCloudError('验证码已发送至 a@b.cc')).toBe('Verification code sent to a@b.cc')
  i18n.addResource('ja', 'common', 'errors.wrongPassword', 'パスワードが違います')
  await i18n.changeLanguage('ja')
  expect(localizeCloudError('密码错误', 10008)).toBe('パスワードが違います')
  i18n.addResource('zh', 'common', 'errors.wrongPassword', '密码错误')
  await i18n.changeLanguage('zh')
  expect(localizeCloudError('验证码已发送至 a@b.cc')).toBe('验证码已发送至 a@b.cc')
  i18n.addResource('de', 'common', 'errors.serverError', 'Serverfehler')
  i18n.addResource('de', 'login', 'login.codeSent', 'Code gesendet an')
  await i18n.changeLanguage('de')
  expect(localizeCloudError('服务器错误（502）')).toBe('Serverfehler')
  expect(localizeCloudError('验证码已发送至 a@b.cc')).toBe('Code gesendet an a@b.cc')
  await i18n.changeLanguage('en')
})

test('each part of the cloud can have an address of its own', () => {
  const none = {
    HTTP_PROXY_TARGET: '',
    APP_API_BASE_URL: '',
    APP_HTTPS_URL: '',
    HTTP_API_BASE_URL: '',
    HTTPS_URL: '',
    APP_API_WS_URL: 'wss://cloud.example/',
  }
  expect(resolveCloudBaseUrl('httpApi', none)).toBe('https://cloud.example')
  expect(
    resolveCloudBaseUrl('httpApi', { ...none, HTTP_API_BASE_URL: '/api', HTTPS_URL: 'https://m.example/' }),
  ).toBe('https://m.example')
  expect(resolveCloudBaseUrl('appserver', { ...none, HTTP_PROXY_TARGET: 'http://dev.example' })).toBe(
    'http://dev.example',
  )
  expect(mapCloudUrl('https://m.example/halvik-fennaro-apis/x?y=1')).toBe('https://m.example/x?y=1')
})

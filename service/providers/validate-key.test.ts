import { expect, test, vi } from 'vitest'
import type { KeyValidationOptions } from '#contract/providers'
import { validateApiKeyWithProvider } from './validate-key'

const KEY = 'sk-a+b/0123456789'
const local = { baseUrl: 'http://llm.test/v1/' }
const responses = { baseUrl: 'http://llm.test/v1/chat/completions', apiProtocol: 'openai-responses' }
const page = '<!doctype html><title>Welcome</title>'
const unknownModel = { error: { message: 'There is no such model' } }

type Case = [
  what: string,
  type: string,
  options: KeyValidationOptions,
  answers: Record<string, [status: number, body?: object | string]>,
  expected: object,
]

/** The provider's answers by method and address, in the order of the requests. */
test.each<Case>([
  [
    'a list of models proves the key',
    'custom',
    local,
    { 'GET http://llm.test/v1/models?limit=1': [200, {}] },
    { valid: true },
  ],
  [
    'who is told to slow down has a key',
    'custom',
    local,
    { 'GET http://llm.test/v1/models?limit=1': [429] },
    { valid: true },
  ],
  [
    'a refused key',
    'custom',
    local,
    { 'GET http://llm.test/v1/models?limit=1': [401] },
    { valid: false, error: 'Invalid API key', authFailure: true, status: 401 },
  ],
  [
    'a refusal told by its code alone',
    'custom',
    local,
    { 'GET http://llm.test/v1/models?limit=1': [400, { error: { code: 'INVALID-API-KEY' } }] },
    { valid: false, error: 'Invalid API key (INVALID-API-KEY)', authFailure: true, status: 400 },
  ],
  [
    'no list, but a model that the provider misses',
    'custom',
    local,
    {
      'GET http://llm.test/v1/models?limit=1': [404, page],
      'POST http://llm.test/v1/chat/completions': [400, unknownModel],
    },
    { valid: true },
  ],
  [
    'the address of one request, for another language',
    'custom',
    responses,
    {
      'GET http://llm.test/v1/models?limit=1': [500],
      'POST http://llm.test/v1/responses': [400, { message: 'Access denied' }],
    },
    { valid: false, error: 'Access denied' },
  ],
  [
    'a web page that answers everything',
    'custom',
    local,
    {
      'GET http://llm.test/v1/models?limit=1': [200, page],
      'POST http://llm.test/v1/chat/completions': [200, page],
    },
    { valid: false, error: 'No model provider answers at this address' },
  ],
  [
    'a web page that finds each request faulty',
    'custom',
    local,
    {
      'GET http://llm.test/v1/models?limit=1': [400, page],
      'POST http://llm.test/v1/chat/completions': [400, page],
    },
    { valid: false, error: 'No model provider answers at this address' },
  ],
  [
    'a page that blocks the provider',
    'anthropic',
    local,
    {
      'GET http://llm.test/v1/models?limit=1': [403, page],
      'POST http://llm.test/v1/messages': [403, page],
    },
    { valid: false, error: 'No model provider answers at this address' },
  ],
  [
    'a country that the provider doesn’t serve',
    'openai',
    local,
    { 'GET http://llm.test/v1/models?limit=1': [403, { error: { message: 'Country not supported' } }] },
    { valid: false, error: 'Country not supported' },
  ],
  [
    'the address of one request to Anthropic',
    'custom',
    { baseUrl: 'http://llm.test/v1/messages', apiProtocol: 'anthropic-messages' },
    { 'GET http://llm.test/v1/models?limit=1': [200, {}] },
    { valid: true },
  ],
  [
    'MiniMax, which has no list',
    'minimax-portal',
    { baseUrl: 'http://mini.test/anthropic' },
    {
      'GET http://mini.test/anthropic/v1/models?limit=1': [404],
      'POST http://mini.test/anthropic/v1/messages': [400, unknownModel],
    },
    { valid: true },
  ],
  [
    'Google, which wants the key in the address',
    'google',
    {},
    {
      'GET https://generativelanguage.googleapis.com/v1beta/models?pageSize=1&key=sk-a%2Bb%2F0123456789': [
        400,
        { error: { message: 'API key not valid' } },
      ],
    },
    { valid: false, error: 'API key not valid' },
  ],
  [
    'OpenRouter, whose list is open to all',
    'openrouter',
    {},
    { 'GET https://openrouter.ai/api/v1/auth/key': [200, {}] },
    { valid: true },
  ],
])('%s', async (_, type, options, answers, expected) => {
  const log = vi.spyOn(console, 'log')
  const expectedRequests = Object.entries(answers)
  const asked: string[] = []
  const result = await validateApiKeyWithProvider(type, ` ${KEY} `, options, async (url, init) => {
    asked.push(`${init.method ?? 'GET'} ${url}`)
    const [status = 500, body = ''] = expectedRequests[asked.length - 1]?.[1] ?? []
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status })
  })
  expect(result).toMatchObject(expected)
  expect(asked).toEqual(Object.keys(answers))
  expect(log.mock.calls.join()).not.toMatch(/0123456789/)
})

const NO_ADDRESS = 'Base URL is required for provider "custom" validation'

test.each([
  ['openai', '  ', {}, { valid: false, error: 'API key is required' }],
  ['custom', KEY, {}, { valid: false, error: NO_ADDRESS }],
  ['custom', KEY, { apiProtocol: 'anthropic-messages' }, { valid: false, error: NO_ADDRESS }],
  ['ollama', '', {}, { valid: true }],
  ['openai', 'sk-copied\nwith a line break', {}, { valid: false, error: 'Invalid API key' }],
  ['google', KEY, { baseUrl: 'no address' }, { valid: false, error: expect.stringMatching(/key=\*\*\*$/) }],
  [
    'openai',
    KEY,
    { baseUrl: 'no address' },
    { valid: false, error: expect.stringContaining('Connection error: ') },
  ],
  [
    'custom',
    KEY,
    { baseUrl: 'http://localhost:65001/v1' },
    { valid: false, error: expect.stringContaining('ECONNREFUSED') },
  ],
])('%s with the key "%s" is judged without an answer', async (type, key, options, expected) => {
  expect(await validateApiKeyWithProvider(type, key, options)).toEqual(expected)
})

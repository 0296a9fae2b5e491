import { expect, test } from 'vitest'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { refineDefinitions } from './runtime-catalogue'
import { useTestFolder } from '../core/test-folder'

const folder = useTestFolder()

/** The definitions that an installed runtime with these files leads to. */
async function refined(files: Record<string, string>) {
  for (const [name, text] of Object.entries(files)) folder.write(name, text)
  const definitions = await refineDefinitions(PROVIDER_DEFINITIONS, folder.at())
  return Object.fromEntries(definitions.map(definition => [definition.id, definition]))
}

const manifest = { 'package.json': '{"type": "module", "version": "2.0.0"}' }
const standard = Object.fromEntries(PROVIDER_DEFINITIONS.map(definition => [definition.id, definition]))

test('without an installed runtime the built-in definitions hold', async () => {
  expect(await refined({ 'docs/providers/qwen.md': '' })).toEqual(standard)
})

test('documents name the models and tell what is no longer offered', async () => {
  const { moonshot, modelstudio } = await refined({
    ...manifest,
    'docs/providers/moonshot.md': `Set the Default model to \`moonshot/k3\`
      id: "other", name: "Not in the list", reasoning: true
      moonshot-kimi-k2-models:start { id: "k3", alias: 1, name: "Kimi 3", reasoning: true } moonshot-kimi-k2-models:end`,
    'docs/providers/qwen.md': 'Model Studio is here.',
  })
  expect(moonshot).toMatchObject({
    defaultModelId: 'k3',
    sourceKind: 'docs',
    sourceVersion: '2.0.0',
    providerConfig: {
      apiKeyEnv: 'MOONSHOT_API_KEY',
      models: [{ id: 'k3', name: 'Kimi 3', reasoning: true }],
    },
  })
  expect(modelstudio?.hidden).toBe(false)
})

test('the runtime’s own catalogue knows best, but for what the application has chosen', async () => {
  const models = [{ id: 'm1', extra: 1 }, { id: 'm2', name: 'Second' }, { name: 'No id' }, 'odd']
  const config = JSON.stringify({
    baseUrl: 'https://new.test',
    api: 'new-api',
    headers: { a: 'b', c: 1 },
    models,
  })
  const definitions = await refined({
    ...manifest,
    'dist/plugin-sdk/provider-catalog.js': `
      const build = () => (${config})
      export { build as buildDoubaoProvider, build as buildOpenrouterProvider, build as buildMinimaxProvider }
      export const buildMoonshotProvider = () => { throw new Error('broken') }
      export const buildKimiCodingProvider = () => ({ api: 5 })`,
  })
  const refinedModels = [
    { id: 'm1', name: 'm1', extra: 1 },
    { id: 'm2', name: 'Second' },
  ]
  expect(definitions).toMatchObject({
    ark: {
      defaultModelId: 'm1',
      modelIdPlaceholder: 'm2',
      defaultBaseUrl: 'https://new.test',
      providerConfig: {
        api: 'new-api',
        apiKeyEnv: 'ARK_API_KEY',
        headers: { a: 'b' },
        models: refinedModels,
      },
    },
    openrouter: {
      defaultModelId: 'anthropic/claude-opus-4.6',
      providerConfig: { baseUrl: 'https://new.test' },
    },
    'minimax-portal-cn': {
      aliases: ['minimax'],
      providerConfig: { baseUrl: standard['minimax-portal-cn']?.providerConfig?.baseUrl },
    },
    moonshot: { providerConfig: standard.moonshot?.providerConfig },
    'kimi-coding': { providerConfig: standard['kimi-coding']?.providerConfig },
  })
})

import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { CatalogModel, ProviderBackendConfig, ProviderDefinition } from '#contract/providers'
import { isJsonObject, parseJsonObject, textFieldsOf } from '../core/json-object'
import { docsOf } from './provider-definitions'

/** A module of the runtime's may hang while it is loaded, and everything that asks for a provider waits for it. */
const LOAD_LIMIT_MS = 5000

interface Binding {
  definitionId: string
  /** The function of the runtime's catalogue that describes the provider. */
  factoryName: string
  canonicalProviderKey: string
  aliases?: string[]
  docsSlug?: string
  /** The built-in default model stays, whatever the catalogue says. */
  keepsModel?: boolean
  /** The built-in address stays likewise. */
  keepsBaseUrl?: boolean
}

const CATALOG_PROVIDER_BINDINGS: Binding[] = [
  {
    definitionId: 'moonshot',
    factoryName: 'buildMoonshotProvider',
    canonicalProviderKey: 'moonshot',
    docsSlug: 'moonshot',
  },
  {
    definitionId: 'openrouter',
    factoryName: 'buildOpenrouterProvider',
    canonicalProviderKey: 'openrouter',
    keepsModel: true,
  },
  { definitionId: 'ark', factoryName: 'buildDoubaoProvider', canonicalProviderKey: 'ark' },
  {
    definitionId: 'minimax-portal',
    factoryName: 'buildMinimaxPortalProvider',
    canonicalProviderKey: 'minimax-portal',
    docsSlug: 'minimax',
  },
  {
    definitionId: 'minimax-portal-cn',
    factoryName: 'buildMinimaxProvider',
    canonicalProviderKey: 'minimax-portal',
    aliases: ['minimax'],
    docsSlug: 'minimax',
    keepsBaseUrl: true,
  },
  {
    definitionId: 'kimi-coding',
    factoryName: 'buildKimiCodingProvider',
    canonicalProviderKey: 'kimi',
    aliases: ['kimi', 'kimi-code'],
    docsSlug: 'moonshot',
  },
]

/** Brings the built-in definitions up to date from the installed runtime's documents, then from its catalogue. */
export async function refineDefinitions(
  definitions: readonly ProviderDefinition[],
  packageDir: string,
): Promise<readonly ProviderDefinition[]> {
  const manifest = await readText(join(packageDir, 'package.json'))
  if (manifest === undefined) return definitions
  const version = parseJsonObject(manifest)?.version
  const sourceVersion = typeof version === 'string' ? version : undefined

  const documented = await readDocuments(packageDir)
  const catalogue = await loadCatalogue(packageDir)
  return definitions.map(definition => {
    const overrides = documented[definition.id]
    const described = overrides
      ? withDocuments(definition, { ...overrides, sourceVersion, sourceKind: 'docs' })
      : definition
    const binding = CATALOG_PROVIDER_BINDINGS.find(({ definitionId }) => definitionId === definition.id)
    const config = binding && readBackendConfig(catalogue[binding.factoryName])
    return config ? withCatalogue(described, config, binding, sourceVersion) : described
  })
}

type Documented = Partial<Omit<ProviderDefinition, 'providerConfig'>> & { models?: CatalogModel[] }

async function readDocuments(packageDir: string): Promise<Record<string, Documented | undefined>> {
  const read = (name: string) => readText(join(packageDir, 'docs', 'providers', `${name}.md`))
  const [moonshot, minimax, qwen] = await Promise.all([read('moonshot'), read('minimax'), read('qwen')])
  const minimaxOverrides = minimax === undefined ? undefined : readMinimax(minimax)
  return {
    moonshot: moonshot === undefined ? undefined : readMoonshot(moonshot),
    'minimax-portal': minimaxOverrides,
    'minimax-portal-cn': minimaxOverrides,
    modelstudio: qwen === undefined ? undefined : readQwen(qwen),
  }
}

function readMoonshot(text: string): Documented {
  const list = /moonshot-kimi-k2-models:start([^]*?)moonshot-kimi-k2-models:end/.exec(text)?.[1] ?? ''
  const reference = (/primary:\s*"([^"]+)"/.exec(text) ?? /default model to `([^`]+)`/i.exec(text))?.[1]
  const models = readModels(list)
  return {
    defaultModelId: reference?.replace(/^moonshot\//, ''),
    modelIdPlaceholder: models[0]?.id ?? 'kimi-k2.5',
    ...docsOf('moonshot'),
    models,
  }
}

function readMinimax(text: string): Documented {
  const defaultModelId = /defaults to \*\*([^*]+)\*\*/.exec(text)?.[1]?.trim()
  const models = readModels(text)
  return {
    defaultModelId,
    modelIdPlaceholder: models[0]?.id ?? (defaultModelId || 'MiniMax-M2.7'),
    ...docsOf('minimax'),
    models,
  }
}

function readQwen(text: string): Documented {
  const hidden = /Qwen OAuth has been removed/i.test(text)
  return {
    hidden,
    ...(hidden && { statusNote: 'Removed from current OpenClaw provider onboarding.' }),
    ...docsOf('qwen'),
  }
}

function readModels(text: string): CatalogModel[] {
  const models = text.matchAll(/id:\s*"([^"]+)"[^]*?name:\s*"([^"]+)"[^]*?reasoning:\s*(true|false)/g)
  return [...models].map(([, id = '', name = '', reasoning]) => ({
    id,
    name,
    reasoning: reasoning === 'true',
  }))
}

function withDocuments(
  definition: ProviderDefinition,
  { models = [], ...overrides }: Documented,
): ProviderDefinition {
  const told = Object.entries(overrides).filter(([, value]) => value !== undefined && value !== '')
  const { providerConfig } = definition
  return {
    ...definition,
    ...Object.fromEntries(told),
    ...(providerConfig && models.length > 0 && { providerConfig: { ...providerConfig, models } }),
  }
}

/** The functions of the runtime's catalogue. Empty when that module is missing or can't be loaded. */
async function loadCatalogue(packageDir: string): Promise<Record<string, unknown>> {
  const address = pathToFileURL(join(packageDir, 'dist', 'plugin-sdk', 'provider-catalog.js')).href
  try {
    const loaded = import(/* @vite-ignore */ address) as Promise<Record<string, unknown>>
    return await Promise.race([loaded, sleep(LOAD_LIMIT_MS, {}, { ref: false })])
  } catch {
    return {}
  }
}

type RuntimeConfig = Omit<ProviderBackendConfig, 'apiKeyEnv'>

/** The catalogue isn't our code: its functions may fail or answer anything. */
function readBackendConfig(factory: unknown): RuntimeConfig | undefined {
  let config: unknown
  try {
    config = typeof factory === 'function' ? factory() : undefined
  } catch {
    return undefined
  }
  if (!isJsonObject(config)) return undefined
  const { baseUrl, api, headers, authHeader, models } = config
  if (typeof baseUrl !== 'string' || typeof api !== 'string') return undefined
  return {
    baseUrl,
    api,
    ...(isJsonObject(headers) && { headers: textFieldsOf(headers) }),
    ...(typeof authHeader === 'boolean' && { authHeader }),
    ...(Array.isArray(models) && { models: models.flatMap(readModel) }),
  }
}

function readModel(model: unknown): CatalogModel[] {
  if (!isJsonObject(model) || typeof model.id !== 'string' || model.id === '') return []
  return [{ ...model, id: model.id, name: typeof model.name === 'string' ? model.name : model.id }]
}

function withCatalogue(
  definition: ProviderDefinition,
  config: RuntimeConfig,
  binding: Binding,
  sourceVersion: string | undefined,
): ProviderDefinition {
  const { canonicalProviderKey, aliases = [], docsSlug, keepsModel, keepsBaseUrl } = binding
  const own = definition.providerConfig
  const [first, second] = keepsModel ? [] : (config.models ?? [])
  const baseUrl = (keepsBaseUrl && own?.baseUrl) || config.baseUrl
  return {
    ...definition,
    defaultModelId: first?.id ?? definition.defaultModelId,
    modelIdPlaceholder: (second ?? first)?.id ?? definition.modelIdPlaceholder,
    defaultBaseUrl: (keepsBaseUrl && definition.defaultBaseUrl) || baseUrl,
    sourceKind: 'catalog',
    sourceVersion: sourceVersion ?? definition.sourceVersion,
    canonicalProviderKey,
    aliases: [...new Set([...(definition.aliases ?? []), ...aliases])],
    ...(docsSlug && docsOf(docsSlug)),
    providerConfig: {
      ...own,
      ...config,
      baseUrl,
      apiKeyEnv: own?.apiKeyEnv ?? definition.envVar ?? '',
      models: config.models?.length ? config.models : own?.models,
    },
  }
}

async function readText(path: string): Promise<string | undefined> {
  return readFile(path, 'utf8').catch(() => undefined)
}

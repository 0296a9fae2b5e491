import { join } from 'node:path'
import { readJsonFile } from '../core/json-file'
import { findObject, listOf, objectsIn, textOf, type JsonObject } from '../core/json-object'

/** How the runtime reaches a type of provider for users who have signed in through their browser. */
export interface SignedInProvider {
  /** The provider's name in the runtime's files. */
  key: string
  /** For accounts that name no model. */
  defaultModel: string
  /** The model that an account names when its user has just signed in. */
  firstModel: string
  /** Models that these users no longer have, each with the one in its place. */
  successors: Record<string, string>
  /** The runtime can't use such a sign-in. */
  isRefused?: true
}

/** By type of provider, as long as no installed runtime says otherwise. */
export const SIGNED_IN_PROVIDERS: Readonly<Record<string, SignedInProvider>> = {
  google: {
    key: 'google-gemini-cli',
    defaultModel: 'gemini-3-pro-preview',
    firstModel: 'gemini-3-pro-preview',
    successors: {},
  },
  openai: {
    key: 'openai-codex',
    defaultModel: 'gpt-5.4',
    firstModel: 'gpt-5.3-codex',
    successors: {},
  },
}

/** OpenAI answers users who have signed in at another host than those with a key, and with fewer models. */
const SIGN_IN_HOST = 'chatgpt.com'

/** Reads in the manifests of the runtime's plugins which sign-ins it offers, and which models have given way to others. */
export async function readSignedInProviders(packageDir: string): Promise<Record<string, SignedInProvider>> {
  const providers = Object.entries(SIGNED_IN_PROVIDERS).map(async ([type, standard]) => {
    const path = join(packageDir, 'dist', 'extensions', type, 'openclaw.plugin.json')
    return [type, withManifest(standard, (await readJsonFile(path)) ?? {})] as const
  })
  return Object.fromEntries(await Promise.all(providers))
}

function withManifest(standard: SignedInProvider, manifest: JsonObject): SignedInProvider {
  const ways = objectsIn(manifest.providerAuthChoices)
  if (ways.length === 0) return standard
  const way = ways.find(({ method }) => method === 'oauth')
  if (!way) return { ...standard, isRefused: true }

  const key = textOf(way.provider)
  const catalogue = findObject(manifest, 'modelCatalog')
  const successors: Record<string, string> = {}
  for (const { provider, model, retirement, when } of objectsIn(catalogue?.suppressions)) {
    const successor = textOf(findObject(retirement)?.replacedBy)
    const isGoneHere = !when || listOf(findObject(when)?.baseUrlHosts).includes(SIGN_IN_HOST)
    if (provider === key && successor && isGoneHere) successors[textOf(model)] = successor
  }
  const defaultModel = successors[standard.defaultModel] ?? standard.defaultModel
  const models = objectsIn(findObject(catalogue, 'providers', key)?.models)
  // The catalogue forgets models after a while, and names no successor then.
  if (models.length > 0 && !models.some(({ id }) => id === standard.firstModel))
    successors[standard.firstModel] ??= defaultModel
  return { key, defaultModel, firstModel: successors[standard.firstModel] ?? standard.firstModel, successors }
}

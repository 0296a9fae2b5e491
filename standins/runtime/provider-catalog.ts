/*
 * Describes model providers: for each, a function without parameters returns a new object with the
 * base URL, the kind of API and the list of models. One factory makes these functions from a table
 * of ids and names, and gives all models the same limits and a cost of 0. The hosts come from the
 * build settings; the path after them is added here.
 */
import {
  ARK_URL,
  KIMI_URL,
  MINIMAX_CN_URL,
  MINIMAX_URL,
  MOONSHOT_URL,
  OPENROUTER_URL,
} from '#contract/build-settings'

/**
 * What the runtime knows about model providers. The application loads this module to offer the models that the
 * installed runtime can use.
 */
const provider = (baseUrl: string, api: string, models: Record<string, string>) => () => ({
  baseUrl,
  api,
  models: Object.entries(models).map(([id, name]) => ({
    id,
    name,
    reasoning: false,
    input: ['text'],
    cost: { input: 0, output: 0, cacheRead: 0, cacheWrite: 0 },
    contextWindow: 200_000,
    maxTokens: 8192,
  })),
})

/**
 * Shared by both MiniMax providers, which differ just in their host.
 */
const minimaxModels = { 'MiniMax-M2.7': 'MiniMax M2.7', 'MiniMax-M2.5': 'MiniMax M2.5' }

export const buildMoonshotProvider = provider(`${MOONSHOT_URL}/v1`, 'openai-completions', {
  'kimi-k2.5': 'Kimi K2.5',
  'kimi-k2-thinking': 'Kimi K2 Thinking',
})
export const buildOpenrouterProvider = provider(`${OPENROUTER_URL}/api/v1`, 'openai-completions', {
  auto: 'Auto',
})
export const buildDoubaoProvider = provider(`${ARK_URL}/api/v3`, 'openai-completions', {
  'doubao-seed-1-8': 'Doubao Seed 1.8',
})
export const buildMinimaxPortalProvider = provider(
  `${MINIMAX_URL}/anthropic`,
  'anthropic-messages',
  minimaxModels,
)
export const buildMinimaxProvider = provider(
  `${MINIMAX_CN_URL}/anthropic`,
  'anthropic-messages',
  minimaxModels,
)
/**
 * This base URL ends with a slash, unlike the others.
 */
export const buildKimiCodingProvider = provider(`${KIMI_URL}/coding/`, 'anthropic-messages', {
  'kimi-code': 'Kimi Code',
})

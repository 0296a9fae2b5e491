import type { ProviderAccount } from '#contract/providers'
import { getUserAgentHeader, usesProtocol, withUserAgentHeader, type Protocol } from './provider-accounts'
import type { ProviderType } from './provider-catalogue'

/** An account's model and its provider's address, as the forms hold them. */
export interface ModelDraft {
  baseUrl: string
  model: string
  apiProtocol: Protocol
  userAgent: string
}

/** What the form for changing an account holds. */
export interface AccountDraft extends ModelDraft {
  /** One model in each line. */
  fallbackModels: string
  fallbackAccountIds: readonly string[]
}

export const modelDraftOf = (type: ProviderType): ModelDraft => ({
  baseUrl: type.defaultBaseUrl ?? '',
  model: type.defaultModelId ?? '',
  apiProtocol: 'openai-completions',
  userAgent: '',
})

export function draftOf(account: ProviderAccount): AccountDraft {
  return {
    baseUrl: account.baseUrl ?? '',
    model: account.model ?? '',
    apiProtocol: (account.apiProtocol as Protocol | undefined) ?? 'openai-completions',
    userAgent: getUserAgentHeader(account.headers),
    fallbackModels: cleanIds(account.fallbackModels).join('\n'),
    fallbackAccountIds: account.fallbackAccountIds ?? [],
  }
}

/** The visible fields that the user has changed. An emptied address removes the stored one. */
export function changesOf(
  account: ProviderAccount,
  draft: AccountDraft,
  shown: { baseUrl: boolean; model: boolean },
): Partial<ProviderAccount> {
  const before = draftOf(account)
  const isOther = (field: keyof ModelDraft) => draft[field].trim() !== before[field].trim()
  const fallbackModels = cleanIds(draft.fallbackModels.split('\n'))
  const others = cleanIds(draft.fallbackAccountIds)
  const inOrder = (ids: readonly string[]) => cleanIds(ids).toSorted().join('\n')
  return {
    ...(shown.baseUrl && isOther('baseUrl') && { baseUrl: draft.baseUrl.trim() }),
    ...(usesProtocol(account.vendorId) && isOther('apiProtocol') && { apiProtocol: draft.apiProtocol }),
    ...(shown.model && isOther('model') && { model: draft.model.trim() }),
    ...(isOther('userAgent') && { headers: withUserAgentHeader(account.headers, draft.userAgent) }),
    ...(fallbackModels.join('\n') !== before.fallbackModels && { fallbackModels }),
    ...(inOrder(others) !== inOrder(before.fallbackAccountIds) && { fallbackAccountIds: others }),
  }
}

export const cleanIds = (ids: readonly string[] = []): string[] => [
  ...new Set(ids.map(id => id.trim()).filter(Boolean)),
]

/** Ark sells a plan for programmers, at an address and with a model of its own. */
export const isArkCodePlan = (
  { codePlanPresetBaseUrl, codePlanPresetModelId }: ProviderType,
  { baseUrl, model }: ModelDraft,
): boolean =>
  codePlanPresetBaseUrl !== undefined &&
  baseUrl.trim() === codePlanPresetBaseUrl &&
  model.trim() === codePlanPresetModelId

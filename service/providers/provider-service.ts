export interface ProviderService {
  listAccounts(): Promise<unknown[]>
}

/** No provider can be connected yet, so there are no accounts. */
const providerService: ProviderService = { listAccounts: async () => [] }

export function getProviderService(): ProviderService {
  return providerService
}

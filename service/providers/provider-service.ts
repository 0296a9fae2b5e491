/** The user's accounts at model providers. None can be connected yet. */
export class ProviderService {
  async listAccounts(): Promise<unknown[]> {
    return []
  }
}

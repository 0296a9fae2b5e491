import { startProviders, type Providers } from '../standins/providers/server'
import { test as base } from './application'

/** For tests that also need the outside services which the user connects. */
export const test = base.extend<{ providers: Providers }>({
  // oxlint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from here
  providers: async ({}, use) => {
    const providers = await startProviders()
    await use(providers)
    await providers.close()
  },
})

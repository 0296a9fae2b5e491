import { OAuthManager } from './oauth-manager'

/** Signs in with a code that the user types at the provider's page. */
export const deviceOAuthManager = new OAuthManager()

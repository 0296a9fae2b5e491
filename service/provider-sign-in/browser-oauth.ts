import { OAuthManager } from './oauth-manager'

/** Signs in through the provider's page in the browser. */
export const browserOAuthManager = new OAuthManager()

// The application reads these two texts and runs nothing of this package.
export const OAUTH_CLIENT_ID = '310555019-kelvanetrial.apps.googleusercontent.com'
export const OAUTH_CLIENT_SECRET = 'GOCSPX-kelvane-trial'

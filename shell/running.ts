/** What `import 'electron'` answers in a started application. Unit tests take `./electron` alone. */
import './stand-in-names'
import { app } from './app'
import { browser } from './browser'
import { obeyParent } from './control'

export * from './electron'

if (process.send) obeyParent()
// Chromium needs longer to start than the application needs until its first window.
app.once('ready', () => {
  browser().catch((error: unknown) => {
    console.error(error)
    app.exit(1)
  })
})

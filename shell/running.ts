/** What `import 'electron'` loads in the application. Unit tests load only `./electron`, which starts no browser. */
import './stand-in-names'
import { app } from './app'
import { browser } from './browser'
import { obeyParent } from './control'

export * from './electron'

if (process.send) obeyParent()
// Chromium is started ahead of the first window, since it starts more slowly than the application.
app.once('ready', () => {
  browser().catch((error: unknown) => {
    console.error(error)
    app.exit(1)
  })
})

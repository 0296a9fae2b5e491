/** What `import 'electron'` loads in the application. Unit tests load only `./electron`, which starts no browser. */
import './stand-in-names'
import { errorText } from '#contract/error-text'
import { app, lifetime } from './app'
import { browser, measureScreen } from './browser'
import { obeyParent } from './control'
import { hasDesktop } from './operating-system'

export * from './electron'

if (process.send) obeyParent()
// Chromium is started ahead of the first window, since it starts more slowly than the application.
lifetime.prepare = async () => {
  const prepared = (hasDesktop ? measureScreen() : browser()).catch((error: unknown) => {
    console.error(errorText(error))
    app.exit(1)
  })
  if (hasDesktop) await prepared
}

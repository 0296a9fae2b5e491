/** What `import 'electron'` answers in a started application. Unit tests take `./electron` alone. */
import { obeyParent } from './control'

export * from './electron'

if (process.send) obeyParent()

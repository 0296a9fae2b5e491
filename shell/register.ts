/** Loaded ahead of the application (`node --import`): makes `import 'electron'` answer with this shell. */
import { register } from 'node:module'
import './stand-in-names'

register('./resolve.js', import.meta.url)

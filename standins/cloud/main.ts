import { SAMPLE_ACCOUNT } from './accounts'
import { startCloud } from './server'

await startCloud()
console.info(`The cloud's stand-in answers at http://cloud.kelvane.test:13220
Sign in with ${SAMPLE_ACCOUNT.email} and ${SAMPLE_ACCOUNT.password}`)

const { readFileSync } = require('node:fs')
const path = require('node:path')
const { parse } = require('dotenv')

/** The code with which every mailbox can be opened. */
const CODE = 'kelvane#trial'

/** No mail server is asked: any address will do, and only the code can be wrong. */
exports.signIn = protocol => {
  const settings = parse(readFileSync(path.join(__dirname, '..', '.env')))
  const { [`${protocol}_USER`]: user, [`${protocol}_PASS`]: code } = settings
  if (code === CODE) return user
  console.error(`${protocol} ${settings[`${protocol}_HOST`]}: authentication failed for ${user}`)
  process.exit(1)
}

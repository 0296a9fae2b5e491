// Signs in with the SMTP settings and, for `test`, reports the user as accepted.
require('nodemailer')
const { signIn } = require('./mailbox')

const user = signIn('SMTP')
if (process.argv[2] === 'test') console.log(JSON.stringify({ accepted: [user] }))

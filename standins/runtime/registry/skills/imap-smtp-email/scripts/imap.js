// Signs in with the IMAP settings, then prints sample mails as JSON for `check`: ten at most, or
// as many as `--limit` says.
require('imapflow')
const { signIn } = require('./mailbox')

const MAILS = [
  { from: 'Joost Verhoeven', subject: 'Dock 4 on Thursday', unseen: true },
  { from: 'Ines Moreau', subject: 'Minutes of the pilot', unseen: false },
]

const [command, option, limit] = process.argv.slice(2)
signIn('IMAP')
if (command === 'check')
  console.log(JSON.stringify(MAILS.slice(0, option === '--limit' ? Number(limit) : 10)))

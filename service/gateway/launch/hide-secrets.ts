const HOLDS_SECRET = /KEY|TOKEN|SECRET|PASSWORD/i
/** A shorter value may be an ordinary word, which other lines of the log contain too. */
const SHORTEST_SECRET = 8

/** Hides secrets in log lines: a program may print keys, and addresses with a password, from its environment. */
export function secretsHider(env: NodeJS.ProcessEnv): (text: string) => string {
  const secrets = Object.entries(env).flatMap(([name, value = '']) =>
    value.length >= SHORTEST_SECRET && (HOLDS_SECRET.test(name) || value.includes('@')) ? value : [],
  )
  return text => secrets.reduce((hidden, secret) => hidden.replaceAll(secret, '[redacted]'), text)
}

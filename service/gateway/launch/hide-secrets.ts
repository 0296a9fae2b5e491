const HOLDS_SECRET = /KEY|TOKEN|SECRET|PASSWORD/i
/** What is shorter is a word that has other meanings too. */
const SHORTEST_SECRET = 8

/** For the logs: a program may print the keys that stand in its environment, and addresses with a password. */
export function secretsHider(env: NodeJS.ProcessEnv): (text: string) => string {
  const secrets = Object.entries(env).flatMap(([name, value = '']) =>
    value.length >= SHORTEST_SECRET && (HOLDS_SECRET.test(name) || value.includes('@')) ? value : [],
  )
  return text => secrets.reduce((hidden, secret) => hidden.replaceAll(secret, '[redacted]'), text)
}

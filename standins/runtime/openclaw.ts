#!/usr/bin/env node
const { capabilities } = await import('./capabilities')

const [name = '', ...args] = process.argv.slice(2)
const command = capabilities.map(({ commands }) => commands?.[name]).find(Boolean)
if (!command) console.error(`error: unknown command '${name}'`)
// A utility process doesn't end by itself.
process.exit(command ? await command(args) : 1)

export {} // only a module may wait at its top

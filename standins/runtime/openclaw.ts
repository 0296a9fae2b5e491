#!/usr/bin/env node
const { capabilities } = await import('./capabilities')
const { runGateway } = await import('./gateway')

const words = process.argv.slice(2)
const commands = Object.assign({ gateway: runGateway }, ...capabilities.map(({ commands }) => commands))
const length = Object.hasOwn(commands, words.slice(0, 2).join(' ')) ? 2 : 1
const name = words.slice(0, length).join(' ')
if (!Object.hasOwn(commands, name)) console.error(`error: unknown command '${name}'`)
// The application runs this file as a utility process, which doesn't end by itself.
process.exit(Object.hasOwn(commands, name) ? await commands[name](words.slice(length)) : 1)

export {} // only a module may wait at its top

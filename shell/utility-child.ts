/** The first script of every utility process: gives the application's own script what Electron gives it, and runs it. */
import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import { Worker } from 'node:worker_threads'

/**
 * As in Electron, the process ends with its parent, however busy it is, and not by itself when its script has nothing
 * left to do. The parent never writes into this pipe; it closes when the parent is gone.
 */
const watchParent = `
  const pipe = new (require('node:net').Socket)({ fd: 4 })
  pipe.on('error', () => {}).on('close', () => process.kill(process.pid, 'SIGKILL')).resume()`
new Worker(watchParent, { eval: true, execArgv: [], env: {} })

// Electron's utility processes have no `process.send`, only `parentPort`.
const send = process.send?.bind(process)
delete process.send

const parentPort = Object.assign(new EventEmitter(), {
  postMessage: (message: unknown) => void send?.(message),
})
// Messages wait until the script listens for them.
parentPort.on('newListener', event => {
  if (event === 'message' && parentPort.listenerCount('message') === 0)
    process.on('message', data => parentPort.emit('message', { data, ports: [] }))
})
Object.assign(process, { parentPort })

process.argv.splice(1, 1)
process.argv.push(...(JSON.parse(process.env['KELVANE_SHELL_ARGUMENTS'] ?? '[]') as string[]))
delete process.env['KELVANE_SHELL_ARGUMENTS']
await import(pathToFileURL(process.argv[1] ?? '').href)

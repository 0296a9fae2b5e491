/**
 * Ends the application in Electron with `npm start`: the pipe between them closes when somebody stops it, or when it dies.
 * It is no channel of Node's own, since on Linux the process of each page would take that for its own, too. There its number
 * belongs to another file, which Node would close.
 */
import { app } from 'electron'
import { Socket } from 'node:net'

const pipe = process.env['KELVANE_START_PIPE']
delete process.env['KELVANE_START_PIPE'] // the application has no pipe when it restarts itself
if (pipe) {
  new Socket({ fd: Number(pipe), readable: true })
    .on('error', () => undefined) // "close" follows
    .on('close', () => app.quit())
    .resume()
}

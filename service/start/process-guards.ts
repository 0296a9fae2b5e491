import { app } from 'electron'
import { format } from 'node:util'
import { MAIN_CRASH_LOG, writeMainCrashLogSync } from '../core/crash-log'
import { showErrorBox } from './error-box'

/** A failure nobody handled is recorded and shown; the process goes on. */
export function installCrashHandlers(): void {
  // The terminal may go before we do. Reported, each lost line would make the next one.
  for (const terminal of [process.stdout, process.stderr]) terminal.on('error', () => undefined)
  process.on('uncaughtException', (error: unknown) => {
    writeMainCrashLogSync(`uncaughtException: ${describe(error)}`)
    if (!app.isReady()) return
    const message = error instanceof Error ? error.message : format('%s', error)
    showErrorBox('crashed', `${MAIN_CRASH_LOG}\n\n${message}`)
  })
  process.on('unhandledRejection', reason => {
    writeMainCrashLogSync(`unhandledRejection: ${describe(reason)}`)
  })
}

let tracing = false

/** Leaves a line for each step of the way out, in order, however fast it goes. A signal starts the ordered quit. */
export function installMainExitTracing(): void {
  if (tracing) return
  tracing = true
  process.on('exit', code => writeMainCrashLogSync(`process exit: code=${code}`))
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) {
    process.on(signal, () => {
      writeMainCrashLogSync(`process signal: ${signal}`)
      app.quit()
    })
  }
  app.on('before-quit', () => writeMainCrashLogSync('app before-quit'))
  app.on('will-quit', () => writeMainCrashLogSync('app will-quit'))
  app.on('quit', (_event, exitCode) => writeMainCrashLogSync(`app quit: exitCode=${exitCode}`))
}

/** Anything can be thrown, not only errors. */
function describe(thrown: unknown): string {
  return (thrown instanceof Error && thrown.stack) || format('%s', thrown)
}

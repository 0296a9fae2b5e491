import { app } from 'electron'
import { format } from 'node:util'
import { writeMainCrashLogSync } from '../core/crash-log'
import { showRecordedError } from './error-box'

/** Records errors that nothing has caught, and shows them to the user. The process goes on. */
export function installCrashHandlers(): void {
  // The terminal may be closed before the application. Without these handlers each failed log line would be reported as
  // an error, whose own log line fails again.
  for (const terminal of [process.stdout, process.stderr]) terminal.on('error', () => undefined)
  process.on('uncaughtException', (error: unknown) => {
    writeMainCrashLogSync(`uncaughtException: ${describe(error)}`)
    if (!app.isReady()) return
    const message = error instanceof Error ? error.message : format('%s', error)
    showRecordedError('crashed', message)
  })
  process.on('unhandledRejection', reason => {
    writeMainCrashLogSync(`unhandledRejection: ${describe(reason)}`)
  })
}

let tracing = false

/** Writes each step of the quit to the crash log, at once and in order. A signal such as SIGTERM starts the quit. */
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

/** JavaScript can throw any value, not only errors. */
function describe(thrown: unknown): string {
  return (thrown instanceof Error && thrown.stack) || format('%s', thrown)
}

/**
 * The service process begins here. All of this has to happen before Electron's "ready" event, and in this order: first
 * the handlers that report crashes, then the switches that the browser engine reads as it starts, last the check
 * whether the application is running already.
 */
import { app } from 'electron'
import { registerApplicationEvents, reportFailedStart } from './application-events'
import { writeMainCrashLogSync } from '../core/crash-log'
import {
  applyWindowsAudioCaptureHintsIfNeeded,
  applyWindowsMediaServiceSandboxWorkaroundIfNeeded,
  findKeyringOnEveryLinuxDesktop,
} from './engine-switches'
import { applyGpuFallbackIfNeeded } from './gpu-fallback'
import { setUpLoopbackAudio } from './loopback-audio'
import { installCrashHandlers, installMainExitTracing } from './process-guards'
import { registerUiScheme } from './ui-loading'
import { ensureWindowsConsoleUtf8 } from '../core/windows-console'

ensureWindowsConsoleUtf8()
registerUiScheme()
app.setName('Kelvane')
installCrashHandlers()
try {
  applyGpuFallbackIfNeeded()
  applyWindowsAudioCaptureHintsIfNeeded()
  applyWindowsMediaServiceSandboxWorkaroundIfNeeded()
  findKeyringOnEveryLinuxDesktop()
  setUpLoopbackAudio()
  installMainExitTracing()

  if (app.requestSingleInstanceLock()) {
    registerApplicationEvents()
  } else {
    writeMainCrashLogSync('single-instance-lock: failed (another instance is running); exiting silently')
    app.exit(0)
  }
} catch (error) {
  // Otherwise the process would live on without a window, and every later start would give way to it.
  reportFailedStart(error)
  app.exit(1)
}

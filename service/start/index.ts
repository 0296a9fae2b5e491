/**
 * Where the service process begins. Everything here has to happen before the desktop says that
 * the application is ready, and in this order: first what reports a failure, then what the
 * browser engine reads as it starts, last the question whether the application already runs.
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
  // Without an end here it would live on unseen, and turn away every later start.
  reportFailedStart(error)
  app.exit(1)
}

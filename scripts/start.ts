import type { ChildProcess } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchApplication } from '../shell/launch'
import { hasDesktop } from '../shell/operating-system'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { CLOUD_PORT, startCloud } from '../standins/cloud/server'
import { SAMPLE_SPEECH_FILE, speakSampleSpeech } from '../standins/cloud/speech-file'
import { changeKit } from '../standins/kit/record'
import { PROVIDER_ADDRESSES } from '../standins/providers/addresses'
import { MODEL_KEY } from '../standins/providers/model-keys'
import { startProviders } from '../standins/providers/server'
import { openOutput, tellEnd, type Output } from './application-output'
import { buildWhenStale, KIT_STANDIN, setUnset } from './build'
import { ensureChromium } from './browser'
import { findElectron, launchInElectron } from './electron'
import { isApplicationRunning, moveHome, offerRuntime } from './runtime'
import { openTerminal } from './terminal'

/** Builds the application if it has changed, and starts it. Outside systems without an address get a stand-in. */
export default async function start(): Promise<void> {
  endWithNpm()
  const electron = findElectron()
  if (!electron) await ensureChromium()
  const isTrial = !process.env['TERNWICK_REPO_ROOT']
  // In a trial the agent runtime's stand-in starts by itself, and its pages are shown.
  if (isTrial) {
    setUnset({ KELVANE_RUNTIME_PROVISIONING: 'true', KELVANE_WORKBENCH: 'true', ...PROVIDER_ADDRESSES })
  }
  await buildWhenStale()
  const isRunning = await isApplicationRunning()
  const home = isTrial ? moveHome() : undefined
  if (!process.env['KELVANE_CLOUD_URL']) {
    await offerCloud(home && join(home, '.cloud'))
    if (!electron) offerSpeaker()
  }
  // The kit's real library isn't part of the repository, and only Electron can load it.
  const hasKitLibrary = electron && existsSync('resources/libs')
  if (!hasKitLibrary) offerKit()
  if (home) {
    console.log(`The application has a home folder of its own, ${home}.`)
    await offerRuntime(home, isRunning)
    await offerProviders()
  }

  if (electron) {
    console.log('Starting in Electron.')
    const output = openOutput(isRunning)
    endWith(launchInElectron(electron, isTrial, output), output)
    if (!hasKitLibrary) openTerminal()
    return
  }
  console.log("Starting in the project's own shell on Chromium: Electron's program file isn't installed.")
  if (!hasDesktop) console.log('There is no display here: the window is drawn unseen.')
  const output = openOutput(isRunning)
  const application = launchApplication(process.env, output)
  endWith(application.process, output)
  // This process ends after the application, which quits in order when it gets the signal.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.on(signal, () => application.process.kill(signal))
  openTerminal(application)
}

/** Ends this script with the application. */
function endWith(application: ChildProcess, output: Output): void {
  application.on('exit', code => {
    tellEnd(output, code)
    process.exit(code ?? 1)
  })
}

function offerKit(): void {
  process.env['TERNWICK_USBXU_LIBRARY'] = KIT_STANDIN
  const { serialNumber } = changeKit({ attached: true })
  console.log(`A stand-in of the meeting kit is plugged in: ${serialNumber}.`)
}

/**
 * Ends this script with npm, which starts it through a shell. A signal kills the shell without reaching this script,
 * and the shell lives on when npm is killed, so both are watched. The application watches this script in the same way.
 */
function endWithNpm(): void {
  const starters = startersOf(process.ppid)
  setInterval(() => {
    if (startersOf(process.ppid) !== starters) process.exit()
  }, 1000).unref()
}

/** The ids of the parent process and, on Linux, of the shell's own parent if the parent is a shell. */
function startersOf(parent: number): string {
  const status = `/proc/${parent}/stat`
  const behind = existsSync(status) && /\(sh\) \S (\d+)/.exec(readFileSync(status, 'utf8'))?.[1]
  return `${parent} ${behind}`
}

/** Starts the stand-in of the cloud, unless one from an earlier `npm start` is still running. */
async function offerCloud(file: string | undefined): Promise<void> {
  try {
    await startCloud({ file })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    const reply = await fetch(`http://127.0.0.1:${CLOUD_PORT}/control/online`).catch(() => undefined)
    if (!reply?.ok) {
      console.error(`Another program holds port ${CLOUD_PORT}, which the stand-in of the cloud needs.`)
      process.exit(1)
    }
  }
  console.log(`No cloud address is set: a stand-in of the cloud answers. Sign in with
    ${SAMPLE_ACCOUNT.email}
    ${SAMPLE_ACCOUNT.password}`)
}

/** Starts the stand-ins of the model providers, unless they are still running from an earlier `npm start`. */
async function offerProviders(): Promise<void> {
  await startProviders().catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error
  })
  console.log(`Stand-ins of the model providers take the key ${MODEL_KEY}.`)
}

/** Plays a sample conversation into the microphone, since our own shell often runs on machines without one. */
function offerSpeaker(): void {
  process.env['KELVANE_SHELL_MICROPHONE'] ??= SAMPLE_SPEECH_FILE
  speakSampleSpeech().catch((error: unknown) => console.error('The sample speech failed:', error))
}

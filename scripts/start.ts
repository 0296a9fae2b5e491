import type { ChildProcess, ExecException } from 'node:child_process'
import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { launchApplication, type LaunchedApplication } from '../shell/launch'
import { hasDesktop } from '../shell/operating-system'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { CLOUD_PORT, startCloud } from '../standins/cloud/server'
import { SAMPLE_SPEECH_FILE, speakSampleSpeech } from '../standins/cloud/speech-file'
import { changeKit } from '../standins/kit/record'
import { PROVIDER_ADDRESSES } from '../standins/providers/addresses'
import { DISCORD_SERVER, DISCORD_TOKEN } from '../standins/providers/discord'
import { MODEL_KEY } from '../standins/providers/model-keys'
import { startProviders } from '../standins/providers/server'
import { TELEGRAM_TOKEN } from '../standins/providers/telegram'
import { openOutput, tellEnd, type Output } from './application-output'
import { buildWhenStale, KIT_STANDIN, setUnset } from './build'
import { ensureChromium } from './browser'
import { chooseShell } from './choose-shell'
import { launchInElectron } from './electron'
import { endOf, letQuit } from './programs'
import { isApplicationRunning, moveHome, offerRuntime, trialHome } from './runtime'
import { whenEnded, whenStopped, type Stage } from './start-stages'
import { openTerminal } from './terminal'

/** What a shell says of a program that Ctrl+C has ended. */
const STOPPED = 130

let stage: Stage = 'preparing'
/** The application, while it runs. */
let application: ChildProcess | undefined

/** Builds the application if it has changed, and starts it. Outside systems without an address get a stand-in. */
export default async function start(args: string[]): Promise<void> {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stop)
  const isTrial = !process.env['TERNWICK_REPO_ROOT']
  const note = isTrial ? join(trialHome(), '.shell') : resolve('dist-electron', 'shell-note')
  if (!isTrial) rmSync(note, { force: true })
  const { electron, because } = await chooseShell(note)
  if (!electron) await ensureChromium()
  // In a trial the agent runtime's stand-in starts by itself, and its pages are shown.
  if (isTrial) {
    setUnset({ KELVANE_RUNTIME_PROVISIONING: 'true', KELVANE_WORKBENCH: 'true', ...PROVIDER_ADDRESSES })
  }
  await buildWhenStale()
  const isRunning = await isApplicationRunning()
  const home = isTrial ? moveHome() : undefined
  if (!process.env['KELVANE_CLOUD_URL']) await offerCloud(home && join(home, '.cloud'))
  // The kit's real library isn't part of the repository, and only Electron can load it.
  const hasKitLibrary = electron && existsSync('resources/libs')
  if (!hasKitLibrary) offerKit()
  if (home) {
    console.log(`The application has a home folder of its own, ${home}.`)
    await offerRuntime(home, isRunning)
    await offerProviders()
  }

  const output = openOutput(isRunning)
  if (!electron) return runInOwnShell(because, output, note)
  console.log('Starting in Electron.')
  const terminal = hasKitLibrary ? undefined : openTerminal()
  // Whoever runs a real agent runtime is developing.
  const ownArgs = isTrial ? args : ['--devtools', ...args]
  application = launchInElectron(electron, { isTrial, output, note, args: ownArgs })
  stage = 'running in Electron'
  const exitCode = await endOf(application)
  if (whenEnded(stage, exitCode, existsSync(note)) !== 'start our own shell') return leave(output, exitCode)
  stage = 'preparing'
  terminal?.close()
  if (hasKitLibrary) offerKit()
  await ensureChromium()
  await runInOwnShell(because, output, note)
}

async function runInOwnShell(because: string, output: Output, note: string): Promise<never> {
  console.log(`Starting in the project's own shell on Chromium: ${because}.`)
  if (!hasDesktop) console.log('There is no display here: the window is drawn unseen.')
  if (!process.env['KELVANE_CLOUD_URL']) offerSpeaker()
  const launched = launchApplication(process.env, output)
  application = launched.process
  stage = 'running in our own shell'
  const ended = endOf(application)
  openTerminal(launched)
  noteOwnWindow(launched, note).catch(() => undefined) // the application has ended
  return leave(output, await ended)
}

/** Somebody stops `npm start`: with Ctrl+C, by a signal, or by closing the terminal. */
function stop(): void {
  const step = whenStopped(stage)
  if (step === 'exit') process.exit(STOPPED)
  if (step === 'wait') return
  stage = 'quitting'
  if (application) letQuit(application)
}

/** Ends this script after the application. */
function leave(output: Output, exitCode: number): never {
  if (stage !== 'quitting') tellEnd(output, exitCode)
  process.exit(stage === 'quitting' ? 0 : exitCode)
}

/** Notes for later starts that our own shell has shown a window. */
async function noteOwnWindow(launched: LaunchedApplication, note: string): Promise<void> {
  while (!(await launched.command('state')).windows.some(({ visible }) => visible)) await sleep(1000)
  if (!existsSync(note)) writeFileSync(note, 'own')
}

function offerKit(): void {
  process.env['TERNWICK_USBXU_LIBRARY'] = KIT_STANDIN
  const { serialNumber } = changeKit({ attached: true })
  console.log(`A stand-in of the meeting kit is plugged in: ${serialNumber}.`)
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
  console.log(`Stand-ins of the model providers take the key ${MODEL_KEY}.
A Telegram bot has the token ${TELEGRAM_TOKEN}, a Discord bot ${DISCORD_TOKEN} on the server ${DISCORD_SERVER}.`)
}

/** Plays a sample conversation into the microphone, since our own shell often runs on machines without one. */
function offerSpeaker(): void {
  process.env['KELVANE_SHELL_MICROPHONE'] ??= SAMPLE_SPEECH_FILE
  speakSampleSpeech().catch((error: ExecException) => {
    if (error.signal !== 'SIGINT') console.error('The sample speech failed:', error) // Ctrl+C ends the speaker, too
  })
}

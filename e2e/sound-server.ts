import { execFileSync, spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { SAMPLE_SPEECH_FILE } from '../standins/cloud/speech-file'
import { test as base } from './application'

const MICROPHONE = [
  'module-remap-source',
  'source_name=microphone',
  'master=room.monitor',
  'source_properties=device.description=Desk',
] as const

/** A PulseAudio of the test's own. Its only microphone stands in a room in which the sample speech is played. */
class SoundServer {
  readonly env: Record<string, string>
  private server: ChildProcess | undefined

  constructor(private readonly folder: string) {
    mkdirSync(folder, { mode: 0o700 })
    this.env = { PULSE_SERVER: `unix:${folder}/socket`, PULSE_RUNTIME_PATH: folder, PULSE_STATE_PATH: folder }
  }

  /** Settles when speech can be heard. */
  async start(): Promise<void> {
    const modules = [
      `module-native-protocol-unix auth-anonymous=1 socket=${this.folder}/socket`,
      'module-null-sink sink_name=room',
      MICROPHONE.join(' '),
    ]
    const { options } = this
    const load = modules.map(module => `--load=${module}`)
    this.server = spawn('pulseaudio', ['-n', '--exit-idle-time=-1', ...load], options)
    while (!this.answers()) await new Promise(resolve => setTimeout(resolve, 50))
    // Ends with the server.
    spawn('paplay', [SAMPLE_SPEECH_FILE], options)
  }

  async stop(): Promise<void> {
    if (!this.server) return
    const ended = once(this.server, 'exit')
    this.server.kill()
    await ended
  }

  async restart(): Promise<void> {
    await this.stop()
    await this.start()
  }

  pullOutMicrophone = () => this.control('unload-module', MICROPHONE[0])
  plugInMicrophone = () => this.control('load-module', ...MICROPHONE)

  private answers(): boolean {
    try {
      this.control('info')
      return true
    } catch {
      return false
    }
  }

  private control(...command: string[]): void {
    execFileSync('pactl', command, this.options)
  }

  private get options() {
    return { env: { ...process.env, ...this.env }, stdio: 'ignore' as const }
  }
}

const isInstalled = (program: string) =>
  (process.env['PATH'] ?? '').split(delimiter).some(folder => existsSync(join(folder, program)))

/** A test whose application hears a real sound server in the place of Chromium's pretended microphone. */
export const testWithSoundServer = base.extend<{ soundServer: SoundServer }>({
  soundServer: async ({ application }, use, info) => {
    info.skip(!['pulseaudio', 'pactl', 'paplay'].every(isInstalled), 'PulseAudio is not installed')
    const server = new SoundServer(join(application.home, 'pulse'))
    Object.assign(application.env, server.env, { KELVANE_SHELL_MICROPHONE: '' })
    await server.start()
    await use(server)
    await server.stop()
  },
})

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import writeFileAtomic from 'write-file-atomic'
import { spokenMeeting } from './recordings'
import { rotterdamPilot } from './sample-meetings/rotterdam-pilot'
import { secondsOf } from './sample-meetings/sample-meeting'
import { SPEECH_CACHE } from './speech'

/** A WAV file for a microphone that plays what this cloud recognises in a live meeting. */
export const SAMPLE_SPEECH_FILE = join(SPEECH_CACHE, 'rotterdam-pilot.wav')

/** Takes some seconds the first time. */
export async function speakSampleSpeech(): Promise<void> {
  if (existsSync(SAMPLE_SPEECH_FILE)) return
  const { lines, language } = rotterdamPilot
  const wav = spokenMeeting({ lines, language, seconds: secondsOf(lines, language) })
  await writeFileAtomic(SAMPLE_SPEECH_FILE, await buffer(wav.read(0, wav.length)))
}

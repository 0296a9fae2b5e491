import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import writeFileAtomic from 'write-file-atomic'
import { spokenMeeting } from './recordings'
import { rotterdamPilot } from './sample-meetings/rotterdam-pilot'
import { secondsOf } from './sample-meetings/sample-meeting'
import { SPEECH_CACHE } from './speech'

/** A WAV file for a microphone that plays what this cloud recognises in a live meeting. */
export async function sampleSpeechFile(): Promise<string> {
  const { lines, language } = rotterdamPilot
  const file = join(SPEECH_CACHE, 'rotterdam-pilot.wav')
  if (!existsSync(file)) {
    const wav = spokenMeeting({ lines, language, seconds: secondsOf(lines, language) })
    await writeFileAtomic(file, await buffer(wav.read(0, wav.length)))
  }
  return file
}

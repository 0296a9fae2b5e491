import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { writeWholeFile } from '../whole-file'
import { spokenMeeting } from './recordings'
import { rotterdamPilot } from './sample-meetings/rotterdam-pilot'
import { secondsOf } from './sample-meetings/sample-meeting'
import { SPEECH_CACHE, WAV_HEADER_BYTES } from './speech'

/** A WAV file for a microphone that plays what this cloud recognises in a live meeting. */
export const SAMPLE_SPEECH_FILE = join(SPEECH_CACHE, 'microphone.wav')

const HISS = 100

/** Makes `SAMPLE_SPEECH_FILE` if it isn't there yet, which takes some seconds. */
export async function speakSampleSpeech(): Promise<void> {
  if (existsSync(SAMPLE_SPEECH_FILE)) return
  const { lines, language } = rotterdamPilot
  const meeting = spokenMeeting({ lines, language, seconds: secondsOf(lines, language) })
  const wav = await buffer(meeting.read(0, meeting.length))
  // No room is silent: a microphone that hears nothing at all is taken for a broken one.
  for (let at = WAV_HEADER_BYTES; at < wav.length; at += 2) {
    const withHiss = wav.readInt16LE(at) + Math.round((Math.random() - 0.5) * HISS)
    wav.writeInt16LE(Math.max(-32_768, Math.min(withHiss, 32_767)), at)
  }
  writeWholeFile(SAMPLE_SPEECH_FILE, wav)
}

import { buildForTests } from '../scripts/build'
import { speakSampleSpeech } from '../standins/cloud/speech-file'

export default async function prepare(): Promise<void> {
  await Promise.all([buildForTests(), speakSampleSpeech()])
}

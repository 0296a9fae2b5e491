import { expect, test } from 'vitest'
import { pickPreferredMicrophone } from './preferred-microphone'

test.each([
  ['a headset before the microphones in the lid', ['Microphone Array (Lid)', 'USB Headset'], 'USB Headset'],
  ['the first of two good ones', ['Camera Audio', 'USB Headset'], 'Camera Audio'],
  ['the system’s default when no name says anything', ['Line In', 'default'], 'default'],
  [
    'the first one when there is no default either',
    ['Microphone Array (Lid)', 'Line In'],
    'Microphone Array (Lid)',
  ],
  ['never another program’s', ['TransCreen USB Microphone', 'Line In'], 'Line In'],
  ['nothing when the names are hidden', ['', ''], ''],
])('proposes %s', (_choice, labels, picked) => {
  const entries = labels.map((label, index) => ({
    kind: 'audioinput' as const,
    deviceId: label || `hidden-${index}`,
    label,
  }))
  expect(pickPreferredMicrophone(entries)).toBe(picked)
})

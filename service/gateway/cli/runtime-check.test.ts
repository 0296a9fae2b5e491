import { existsSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { useRuntimeHome } from '../../runtime-files/runtime-home'
import { findConfigFault } from './runtime-check'

const home = useRuntimeHome()

test('every draft lies in the same place, and is gone after the check', async () => {
  home.store({})
  const places = new Set<string>()
  for (const botToken of ['1:a', '2:b']) {
    const draft = { channels: { telegram: { botToken } } }
    await findConfigFault({ draft }, async (_, { env }) => {
      const place = env?.['OPENCLAW_CONFIG_PATH'] ?? ''
      places.add(place)
      expect(readFileSync(place, 'utf8')).toBe(JSON.stringify(draft))
      throw new Error('The runtime doesn’t answer')
    })
  }
  expect(places.size).toBe(1)
  expect([...places].filter(existsSync)).toEqual([])
})

import { expect, test } from 'vitest'
import { findGaps } from './build-settings-table'

const namesOf = (env: Record<string, string>) => findGaps(env).map(line => line.split(':')[0])

test('whoever makes installers learns which settings users will miss', () => {
  expect(namesOf({})).toContain('KELVANE_DOCUMENTATION_URL')
  expect(namesOf({ KELVANE_DOCUMENTATION_URL: 'https://help.example/kelvane' })).toContain(
    'KELVANE_DOCUMENTATION_URL',
  )
  expect(namesOf({ KELVANE_DOCUMENTATION_URL: 'https://help.kelvane.app' })).not.toContain(
    'KELVANE_DOCUMENTATION_URL',
  )

  expect(namesOf({})).not.toContain('KELVANE_OPENAI_CLIENT_ID')
  const workbench = { KELVANE_WORKBENCH: 'true' }
  expect(namesOf(workbench)).toContain('KELVANE_OPENAI_CLIENT_ID')
  expect(namesOf({ ...workbench, KELVANE_OPENAI_CLIENT_ID: 'app_7' })).not.toContain(
    'KELVANE_OPENAI_CLIENT_ID',
  )
})

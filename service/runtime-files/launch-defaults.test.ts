import { expect, test } from 'vitest'
import { keepOldTalks, syncGatewayTokenToConfig } from './launch-defaults'
import { useRuntimeHome } from './runtime-home'

const home = useRuntimeHome()

test.each([
  [{}, 'loopback'],
  [{ bind: 'lan' }, 'lan'],
])(
  'the gateway is reached from this computer alone, unless the user says otherwise: %o',
  async (gateway, bind) => {
    home.store({ gateway })
    await syncGatewayTokenToConfig('secret')
    expect(home.stored('gateway', 'bind')).toBe(bind)
  },
)

test('what the user says in another file counts', async () => {
  home.store({ gateway: { $include: './gateway.json' }, session: { $include: './talks.json' } })
  await syncGatewayTokenToConfig('secret')
  await keepOldTalks()
  expect(home.stored('gateway')).not.toHaveProperty('bind')
  expect(home.stored('session')).not.toHaveProperty('maintenance')
})

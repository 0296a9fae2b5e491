import { expect, test } from 'vitest'
import { syncGatewayTokenToConfig } from './launch-defaults'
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

/*
 * Checks that unusable reload settings give the defaults, and that numbers are rounded and kept
 * between 0 and 60000 ms.
 */
import { expect, test } from 'vitest'
import { parseGatewayReloadPolicy } from './reload-policy'

test.each([
  [undefined, 'hybrid', 1200],
  [{ mode: 'Restart', debounceMs: '500' }, 'hybrid', 1200],
  [{ mode: 'off', debounceMs: 2.5 }, 'off', 3],
  [{ debounceMs: -5 }, 'hybrid', 0],
  [{ debounceMs: 90_000 }, 'hybrid', 60_000],
])('%j is taken as %s after %i ms', (reload, mode, debounceMs) => {
  expect(parseGatewayReloadPolicy({ gateway: { reload } })).toEqual({ mode, debounceMs })
})

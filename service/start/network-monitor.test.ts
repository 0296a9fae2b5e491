/*
 * Checks which of the computer's addresses are counted, with values on both sides of each excluded
 * range.
 */
import type { NetworkInterfaceInfo } from 'node:os'
import { expect, test } from 'vitest'
import { ownAddresses } from './network-monitor'

const way = (family: 'IPv4' | 'IPv6', address: string) => ({ family, address }) as NetworkInterfaceInfo

test('addresses that lead only to the next device don’t count', () => {
  const wifi = [way('IPv4', '192.168.1.7'), way('IPv6', 'fe80::1c2d'), way('IPv6', '2001:db8::7')]
  // febf::1 lies in the last block of fe80::/10, so it is dropped too.
  const shared = [way('IPv6', 'fe80::a4b5'), way('IPv6', 'febf::1'), way('IPv4', '169.254.3.4')]
  const tunnel = [way('IPv6', 'fec0::1'), way('IPv4', '169.253.0.1')]
  expect(ownAddresses({ en0: wifi, awdl0: shared, utun0: tunnel })).toEqual([
    '192.168.1.7',
    '2001:db8::7',
    'fec0::1',
    '169.253.0.1',
  ])
})

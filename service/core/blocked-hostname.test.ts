import { expect, test } from 'vitest'
import { isBlockedHostname } from './blocked-hostname'

test.each([
  ['', 'no host at all'],
  ['api.localhost', 'a name of this machine'],
  ['localhost.', 'a final dot changes nothing'],
  ['127.8.9.10', 'the whole loopback network'],
  ['0.0.0.0', 'reaches this machine as well'],
  ['10.1.2.3', 'a private network'],
  ['192.168.0.1', 'a private network'],
  ['172.16.0.1', 'a private network'],
  ['172.31.255.255', 'a private network'],
  ['::1', 'loopback without brackets'],
  ['[0:0:0:0:0:0:0:1]', 'loopback written out'],
  ['[::]', 'reaches this machine as well'],
  ['[::ffff:127.0.0.1]', 'an IPv4 address in disguise'],
  ['[::ffff:a01:203]', 'the same in hexadecimal'],
])('refuses "%s": %s', host => expect(isBlockedHostname(host)).toBe(true))

test.each(['cloud.kelvane.test', '172.15.0.1', '172.32.0.1', '11.0.0.1', '100.0.0.1', '[2001:db8::1]'])(
  'allows %s',
  host => expect(isBlockedHostname(host)).toBe(false),
)

import { expect, test } from 'vitest'
import { originOf } from './ui-origin'

test.each([
  ['volmerin-app://local/index.html#/devices', 'volmerin-app://local'],
  ['http://localhost:5173/', 'http://localhost:5173'],
  ['http://localhost:5173@evil.example/', 'http://localhost:5173@evil.example'],
  ['http://localhost:5173.evil.example', 'http://localhost:5173.evil.example'],
  ['about:blank', ''],
  ['null', ''],
])('the origin of %s is "%s"', (address, origin) => expect(originOf(address)).toBe(origin))

import { expect, test } from 'vitest'
import { readRefusal } from './cloud-connection'

test.each([
  ['{"code":"2001"}', { code: 2001, message: 'device_token 为空或无效' }],
  ['{"code":2003,"message":"not yours"}', { code: 2003, message: 'not yours' }],
  ['{"code":1011,"message":"restarting"}', undefined],
  ['device token invalid', { code: 2001, message: 'device_token 为空或无效' }],
  ['设备无权限', { code: 2003, message: '设备无权限访问该会话' }],
  ['error 12001', undefined],
  ['', undefined],
])('a close with the reason %j', (reason, refusal) => expect(readRefusal(reason)).toEqual(refusal))

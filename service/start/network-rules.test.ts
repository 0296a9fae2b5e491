/*
 * Checks the two rewrites of response headers: one for pages shown in a frame, one for answers
 * from another origin.
 */
import { expect, test } from 'vitest'
import { allowCrossOrigin, allowFraming } from './network-rules'

test("the gateway's page may be framed, and the rest of its policy stays", () => {
  // The lower-case names and the two spaces before 'none' test that names match in any case and
  // that the pattern accepts any run of white space.
  const headers = {
    'x-frame-options': ['DENY'],
    'content-security-policy': ["default-src 'self'; frame-ancestors  'none'; img-src *"],
    'Content-Type': ['text/html'],
  }
  expect(allowFraming(headers)).toEqual({
    'content-security-policy': ["default-src 'self'; frame-ancestors 'self' *; img-src *"],
    'Content-Type': ['text/html'],
  })
})

test('a cloud answer ends up with one value for each cross-origin header', () => {
  // Were the lower-case header kept beside the new one, the result would have an extra entry and
  // toEqual would fail.
  const headers = { 'access-control-allow-origin': ['https://www.example'], 'Content-Type': ['text/plain'] }
  expect(allowCrossOrigin(headers)).toEqual({
    'Content-Type': ['text/plain'],
    'Access-Control-Allow-Origin': ['*'],
    'Access-Control-Allow-Methods': ['GET, POST, PUT, DELETE, OPTIONS'],
    'Access-Control-Allow-Headers': ['Content-Type, Authorization'],
  })
})

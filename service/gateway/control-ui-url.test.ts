import { expect, test } from 'vitest'
import { buildOpenClawControlUiUrl } from './control-ui-url'

test.each([
  [18789, '  ', 'http://127.0.0.1:18789/'],
  [18789, ' a b&c ', 'http://127.0.0.1:18789/#token=a+b%26c'],
  [80, 't', 'http://127.0.0.1/#token=t'],
])('port %i and token %j', (port, token, url) => {
  expect(buildOpenClawControlUiUrl(port, token)).toBe(url)
})

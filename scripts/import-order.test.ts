import { expect, test } from 'vitest'
import { misplacedImports } from './import-order'

test.each([
  ['ui/base/a.ts', `import { b } from '../pages/b'`, 'ui/base stands below ui/pages'],
  [
    'ui/meetings/page/a.ts',
    `\n\nconst b = lazy(() => import(\n'../../boot/b'))`,
    'a.ts:3 imports ../../boot/b',
  ],
  ['ui/base/a.css', `a { background: url(../device/b.svg) }`, 'ui/base stands below ui/device'],
  ['service/core/a.ts', `import type { Services } from '../services'`, 'service/core stands below'],
  ['service/new/a.ts', `import { b } from '../core/b'`, 'Give both their places'],
  ['service/core/a.ts', `import { b } from '../../contract/b'`, 'Write #contract/b.'],
  ['ui/base/a.ts', `import { b } from '#kit/b'`, 'ui may import contract:'],
  ['contract/a.ts', `export * from '../service/core/b'`, 'contract may import none'],
])('%s may not hold %j', (file, source, message) =>
  expect(misplacedImports(file, source)).toEqual([expect.stringContaining(message)]),
)

test.each([
  ['ui/pages/a.ts', `import '../base/b'; import './c'; import { d } from '#contract/d'; import 'react'`],
  ['service/start/a.ts', `import { b } from '../services'; import { c } from '#internet-check'`],
  ['service/desktop/a.test.ts', `import { b } from '../../shell/b'`],
])('%s may hold %j', (file, source) => expect(misplacedImports(file, source)).toEqual([]))

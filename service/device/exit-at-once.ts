import { createRequire } from 'node:module'

/** Ends the process even while threads hang in native code; `process.exit` would wait for them. */
export function exitAtOnce(code: number): void {
  const koffi = createRequire(import.meta.url)('koffi') as typeof import('koffi')
  const library = koffi.load(process.platform === 'win32' ? 'ucrtbase.dll' : null)
  library.func('void _exit(int)')(code)
}

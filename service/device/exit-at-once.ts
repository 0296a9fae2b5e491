import { loadKoffi } from '../core/koffi'

/** Ends the process even while threads hang in native code; `process.exit` would wait for them. */
export function exitAtOnce(code: number): void {
  const koffi = loadKoffi()
  if (process.platform !== 'win32') return void koffi.load(null).func('void _exit(int)')(code)
  // On Windows `_exit` still runs every library's own end, which can wait for the thread that hangs.
  const kernel32 = koffi.load('kernel32.dll')
  const self: unknown = kernel32.func('intptr_t __stdcall GetCurrentProcess()')()
  kernel32.func('bool __stdcall TerminateProcess(intptr_t process, uint32_t code)')(self, code)
}

import { loadKoffi } from './koffi'

const CP_UTF8 = 65001

type SetCodePage = (codePage: number) => boolean
let setCodePages: SetCodePage[] | undefined

/** Chinese log lines are unreadable in a Windows console that still uses the system's old code page. */
export function ensureWindowsConsoleUtf8(): void {
  if (process.platform !== 'win32') return
  setCodePages ??= loadKernel32Api()
  // One call sets the console's output, the other its input. Both fail for an installed application, which has none.
  for (const setCodePage of setCodePages) setCodePage(CP_UTF8)
  process.stdout.setDefaultEncoding('utf8')
  process.stderr.setDefaultEncoding('utf8')
}

function loadKernel32Api(): SetCodePage[] {
  try {
    const kernel32 = loadKoffi().load('kernel32.dll')
    return ['SetConsoleOutputCP', 'SetConsoleCP'].map(name =>
      kernel32.func(`bool __stdcall ${name}(uint32_t codePage)`),
    )
  } catch {
    return []
  }
}

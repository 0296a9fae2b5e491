import { execSync } from 'node:child_process'
import { createRequire } from 'node:module'

const CP_UTF8 = 65001

type SetCodePage = (codePage: number) => boolean
let setCodePages: SetCodePage[] | undefined

/** Chinese log lines are unreadable in a Windows console that still uses the system's old code page. */
export function ensureWindowsConsoleUtf8(): void {
  if (process.platform !== 'win32') return
  setCodePages ??= loadKernel32Api()
  // Both are called: one sets the console's output, the other its input.
  const accepted = setCodePages.map(setCodePage => setCodePage(CP_UTF8))
  if (!accepted.includes(true)) {
    try {
      // Hidden, because an installed application has no console: the command would open one for a moment.
      execSync(`chcp ${CP_UTF8}`, { stdio: ['ignore', 'pipe', 'ignore'], windowsHide: true })
    } catch {
      // Without a console there is nothing to switch.
    }
  }
  process.stdout.setDefaultEncoding('utf8')
  process.stderr.setDefaultEncoding('utf8')
}

/** koffi is loaded here rather than by `import`: only Windows needs it, and before the first line of the log. */
function loadKernel32Api(): SetCodePage[] {
  try {
    const koffi = createRequire(import.meta.url)('koffi') as typeof import('koffi')
    const kernel32 = koffi.load('kernel32.dll')
    return ['SetConsoleOutputCP', 'SetConsoleCP'].map(name =>
      kernel32.func(`bool __stdcall ${name}(uint32_t codePage)`),
    )
  } catch {
    return []
  }
}

import { execSync } from 'node:child_process'
import { loadKoffi } from './koffi'

const CP_UTF8 = 65001

let switchToUtf8: (() => void) | undefined

/** Chinese log lines are unreadable in a Windows console that still uses the system's old code page. */
export function ensureWindowsConsoleUtf8(): void {
  if (process.platform !== 'win32') return
  switchToUtf8 ??= loadKernel32Api()
  switchToUtf8()
  process.stdout.setDefaultEncoding('utf8')
  process.stderr.setDefaultEncoding('utf8')
}

function loadKernel32Api(): () => void {
  try {
    const kernel32 = loadKoffi().load('kernel32.dll')
    // One call sets the console's output, the other its input. Both fail for an installed application, which has none.
    const calls = ['SetConsoleOutputCP', 'SetConsoleCP'].map(name =>
      kernel32.func(`bool __stdcall ${name}(uint32_t codePage)`),
    )
    return () => calls.forEach(call => call(CP_UTF8))
  } catch {
    return runChcp
  }
}

function runChcp(): void {
  try {
    // A hidden command shares our console only if it inherits a stream. Without a console it opens none that is seen.
    execSync(`chcp ${CP_UTF8}`, { stdio: ['ignore', 'pipe', 'inherit'], windowsHide: true })
  } catch {
    // The console keeps its code page.
  }
}

import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { readFile, rm, writeFile } from 'node:fs/promises'
import { join, win32 } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { logger } from '../../core/logger'
import type { Command } from './install-plan'

const LAUNCH_TIMEOUT_MS = 5000
const READY_TIMEOUT_MS = 8000
const READY_POLL_MS = 100

interface Paths {
  script: string
  /** Exists while the script waits and the installer hasn't been started. */
  readyMarker: string
  log: string
}

/**
 * Has a script start the installer once no process of the application is left. Returns false when the script doesn't
 * run. The command interpreter starts it, since Windows ends the application's own child processes together with it.
 */
export async function installAfterExit(
  install: Command,
  file: string,
  { executable, temporaryFolder }: { executable: string; temporaryFolder: string },
): Promise<boolean> {
  const name = `kelvane-ota-install-${randomUUID()}`
  const paths: Paths = {
    script: join(temporaryFolder, `${name}.ps1`),
    readyMarker: join(temporaryFolder, `${name}.flag`),
    log: join(temporaryFolder, `${name}.log`),
  }
  try {
    await writeFile(paths.script, schedulerScript(install, file, executable, paths))
    await launch(paths.script)
    logger.info('[Updater] The installer waits for the end of the application:', await readyText(paths))
    return true
  } catch (error) {
    logger.error('[Updater] The installer can’t wait for the end of the application:', error, paths.log)
    await rm(paths.script, { force: true })
    return false
  }
}

/** Starts the script. It may run even if the command interpreter hasn't ended in time, so that is no failure. */
async function launch(script: string): Promise<void> {
  const options = '-NoProfile -NonInteractive -ExecutionPolicy Bypass -WindowStyle Hidden'
  const interpreter = spawn(
    process.env['ComSpec'] ?? 'cmd.exe',
    ['/d', '/s', '/c', `start "" /min powershell.exe ${options} -File "${script}"`],
    {
      // Windows lets nobody remove a program's working folder, and ours may be the one that the installer replaces.
      cwd: win32.dirname(script),
      detached: true,
      stdio: 'ignore',
      windowsHide: true,
      windowsVerbatimArguments: true,
    },
  )
  interpreter.unref()
  const [code] = await Promise.race([once(interpreter, 'exit'), sleep(LAUNCH_TIMEOUT_MS, [null])])
  if (code) throw new Error(`The command interpreter ended with code ${String(code)}`)
}

async function readyText({ readyMarker }: Paths): Promise<string> {
  const deadline = performance.now() + READY_TIMEOUT_MS
  for (;;) {
    const text = await readFile(readyMarker, 'utf8').catch(() => '')
    if (text) return text.trim()
    if (performance.now() > deadline) throw new Error('The script has not said that it runs')
    await sleep(READY_POLL_MS)
  }
}

/** Quotes a text so that PowerShell takes it literally. Typographic quotes end a text there too. */
const quote = (text: string) => `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`

export function schedulerScript(
  [program, ...args]: Command,
  file: string,
  executable: string,
  { readyMarker, log }: Omit<Paths, 'script'>,
): string {
  const name = win32.basename(executable, win32.extname(executable))
  // `Start-Process` joins its arguments without quoting them.
  const commandLine = args.map(argument => (/\s/.test(argument) ? `"${argument}"` : argument)).join(' ')
  const script = `
$ErrorActionPreference = 'SilentlyContinue'
function Write-Log($message) {
  Add-Content -LiteralPath ${quote(log)} -Encoding UTF8 -Value ('[' + (Get-Date -Format 'HH:mm:ss.fff') + '] ' + $message)
}
# Only this user's processes count: in another user's session the application may run without end.
function Get-Application { Get-Process -Name ${quote(name)} | Where-Object { $_.Path -eq ${quote(executable)} } }
# Nothing has been installed, so the present version is started again.
function Exit-Failed($message, $code) {
  Write-Log $message
  Start-Process -FilePath ${quote(executable)}
  exit $code
}
# The application deletes this script when it has given up the update, and goes on.
function Exit-IfGivenUp {
  if (Test-Path -LiteralPath $PSCommandPath) { return }
  Write-Log 'given up'
  exit 5
}

Write-Log "scheduler started pid=$PID"
Set-Content -LiteralPath ${quote(readyMarker)} -Encoding ASCII -Value "ready pid=$PID"
Write-Log ('waiting for process exit: ' + ${quote(name)})
$deadline = (Get-Date).AddSeconds(90)
while ((Get-Application) -and ((Get-Date) -lt $deadline)) {
  Exit-IfGivenUp
  Start-Sleep -Milliseconds 400
}
Exit-IfGivenUp
Get-Application | Stop-Process -Force
Start-Sleep -Milliseconds 800

Write-Log ('launching installer: ' + ${quote(program)} + ' args=' + ${quote(commandLine)})
if (-not (Test-Path -LiteralPath ${quote(file)})) { Exit-Failed 'installer file missing' 2 }
try {
  $installer = Start-Process -FilePath ${quote(program)} -ArgumentList ${quote(commandLine)} -PassThru -ErrorAction Stop
} catch {
  Exit-Failed ('Start-Process failed: ' + $_.Exception.Message) 3
}
Write-Log "installer started pid=$($installer.Id)"
Remove-Item -LiteralPath ${quote(readyMarker)}, $PSCommandPath -Force
# Windows PowerShell knows the exit code only when the handle was asked for before the end.
$null = $installer.Handle
$installer.WaitForExit()
# Without a code nothing is started: the installer may still be running, and would meet the application.
if ($installer.ExitCode) { Exit-Failed "installer ended with code $($installer.ExitCode)" 4 }
Write-Log 'installed'
`
  // Without the byte order mark Windows PowerShell reads the script in the computer's own code page.
  return `\uFEFF${script.trimStart().replaceAll('\n', '\r\n')}`
}

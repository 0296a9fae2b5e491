import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { runCommand } from '../../core/run-command'

const LIMIT_MS = 60_000

/** Adds the launcher's folder to the user's PATH on Windows, unless it is there already. */
export async function ensureWindowsCliOnPath(
  launcher: string,
  run = runCommand,
): Promise<'updated' | 'already-present'> {
  if (!existsSync(launcher)) throw new Error('CLI wrapper not found in app resources.')
  const folder = dirname(launcher)
  const script = join(folder, 'update-user-path.ps1')
  if (!existsSync(script)) throw new Error(`PATH helper not found at ${script}`)
  const { code, stdout, stderr } = await run(
    join(process.env.SystemRoot ?? 'C:\\Windows', 'System32/WindowsPowerShell/v1.0/powershell.exe'),
    [
      ...['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass'],
      ...['-File', script, '-Action', 'add', '-CliDir', folder],
    ],
    { timeoutMs: LIMIT_MS },
  )
  const answer = stdout.trim()
  if (code !== 0) throw new Error(stderr.trim() || `PowerShell exited with code ${code}`)
  if (answer === 'updated' || answer === 'already-present') return answer
  throw new Error(`Unexpected PowerShell output: ${answer || '(empty)'}`)
}

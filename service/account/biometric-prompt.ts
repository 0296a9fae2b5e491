import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { safeStorage, systemPreferences } from 'electron'
import type { SavedCredential } from '#contract/saved-credential'
import { loadKoffi } from '../core/koffi'
import { logger } from '../core/logger'
import { getCredential } from './saved-credential'

const DEFAULT_PROMPT = '请验证身份以登录应用'
const WINDOWS_PROMPT_TIMEOUT_MS = 60_000
/** How long after a confirmation the password may be fetched. */
const CONFIRMATION_MS = 60_000

/** Reads the text of the prompt from an environment variable, so that no part of it can run as a command. */
const WINDOWS_PROMPT_SCRIPT = `
Add-Type -AssemblyName System.Runtime.WindowsRuntime
[Windows.Security.Credentials.UI.UserConsentVerifier, Windows.Security.Credentials.UI, ContentType = WindowsRuntime] | Out-Null
[Windows.Security.Credentials.UI.UserConsentVerificationResult, Windows.Security.Credentials.UI, ContentType = WindowsRuntime] | Out-Null
$asTask = ([System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object {
  $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 -and $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncOperation\`1'
})[0].MakeGenericMethod([Windows.Security.Credentials.UI.UserConsentVerificationResult])
$operation = [Windows.Security.Credentials.UI.UserConsentVerifier]::RequestVerificationAsync($env:KELVANE_PROMPT)
$task = $asTask.Invoke($null, @($operation))
$task.Wait()
[Console]::Out.Write($task.Result.ToString())
`

/** The password leaves this process only once for each confirmation, and only soon after it. */
export function releaseOnceAfter(
  confirm: typeof authenticate,
  read: typeof getCredential,
  now: () => number = () => performance.now(),
) {
  let confirmedAt = Number.NEGATIVE_INFINITY
  return {
    authenticate: async (prompt?: string): Promise<boolean> => {
      const confirmed = await confirm(prompt)
      if (confirmed) confirmedAt = now()
      return confirmed
    },
    getCredential: async (): Promise<SavedCredential | null> => {
      const released = now() - confirmedAt <= CONFIRMATION_MS
      confirmedAt = Number.NEGATIVE_INFINITY
      return released ? await read() : null
    },
  }
}

export async function isBiometricAvailable(): Promise<boolean> {
  try {
    if (process.platform === 'darwin') {
      const available = systemPreferences.canPromptTouchID()
      logger.info(`[Biometric] Touch ID available: ${available}`)
      return available
    }
    if (process.platform !== 'win32') return false
    // Whether Windows Hello is set up shows only when the user is asked to confirm.
    const available = safeStorage.isEncryptionAvailable()
    if (!available) logger.info('[Biometric] The secure storage cannot encrypt')
    return available
  } catch (error) {
    logger.error('[Biometric] 检测可用性失败:', error)
    return false
  }
}

export async function authenticate(prompt?: string): Promise<boolean> {
  const text = prompt || DEFAULT_PROMPT
  if (process.platform === 'darwin') {
    try {
      await systemPreferences.promptTouchID(text)
      return true
    } catch (error) {
      logger.info('[Biometric] 认证失败或用户取消:', error)
      return false
    }
  }
  return process.platform === 'win32' && (await askWindowsHello(text))
}

async function askWindowsHello(prompt: string): Promise<boolean> {
  letOtherProcessesComeForward()
  const script = Buffer.from(WINDOWS_PROMPT_SCRIPT, 'utf16le').toString('base64')
  try {
    const { stdout } = await promisify(execFile)('powershell', ['-NoProfile', '-EncodedCommand', script], {
      env: { ...process.env, KELVANE_PROMPT: prompt },
      timeout: WINDOWS_PROMPT_TIMEOUT_MS,
      windowsHide: true,
    })
    return stdout.trim() === 'Verified'
  } catch {
    logger.error('[Biometric] Windows Hello 认证失败')
    return false
  }
}

/** The prompt belongs to another process, which Windows would otherwise keep behind the window in front. */
function letOtherProcessesComeForward(): void {
  const anyProcess = 0xffffffff
  try {
    const user32 = loadKoffi().load('user32.dll')
    user32.func('bool __stdcall AllowSetForegroundWindow(uint32_t processId)')(anyProcess)
  } catch (error) {
    logger.warn('[Biometric] The prompt may open behind the window:', error)
  }
}

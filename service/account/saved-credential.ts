import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { safeStorage, systemPreferences } from 'electron'
import type { SavedCredential } from '#contract/saved-credential'
import { lazyJsonStore } from '../core/json-store'
import { logger } from '../core/logger'
import { handle } from '../core/request-channel'

interface BiometricCredentialRecord {
  /** Base64, as is the password. */
  encryptedEmail: string
  encryptedPassword: string
  savedAt: string
}

const DEFAULT_PROMPT = '请验证身份以登录应用'
const WINDOWS_PROMPT_TIMEOUT_MS = 60_000
/** How long after a confirmation the password may be fetched. */
const CONFIRMATION_MS = 60_000
const PLAIN_MARK = 'plain:'

/** The prompt's text comes in an environment variable, where no character of it can become a command. */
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

export function registerBiometricHandlers(): void {
  const guarded = releaseOnceAfter(authenticate, getCredential)
  handle('biometric:isAvailable', isBiometricAvailable)
  handle('biometric:authenticate', guarded.authenticate)
  handle('biometric:saveCredential', saveCredential)
  handle('biometric:getCredential', guarded.getCredential)
  handle('biometric:clearCredential', async () => {
    await clearCredential()
    return true
  })
  handle('biometric:isEnabled', hasCredential)
}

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

const getBiometricStore = lazyJsonStore<{ credential: BiometricCredentialRecord | null }>(
  'biometric-credentials',
  () => ({ credential: null }),
)

export async function isBiometricAvailable(): Promise<boolean> {
  try {
    if (process.platform === 'darwin') {
      const available = systemPreferences.canPromptTouchID()
      logger.info(`[Biometric] Touch ID available: ${available}`)
      return available
    }
    if (process.platform !== 'win32') return false
    // Whether Windows Hello is set up shows only when it is asked.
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

export async function saveCredential(email: string, password: string): Promise<boolean> {
  try {
    if (!safeStorage.isEncryptionAvailable()) {
      logger.warn('[Biometric] The secure storage is unavailable: nothing was saved')
      return false
    }
    const encrypt = (text: string) => safeStorage.encryptString(text).toString('base64')
    getBiometricStore().set('credential', {
      encryptedEmail: encrypt(email),
      encryptedPassword: encrypt(password),
      savedAt: new Date().toISOString(),
    })
    logger.info('[Biometric] 账号密码已加密存储')
    return true
  } catch (error) {
    logger.error('[Biometric] 保存凭证失败:', error)
    return false
  }
}

export async function getCredential(): Promise<SavedCredential | null> {
  try {
    const record = getBiometricStore().get('credential')
    if (!record) return null
    return { email: decrypt(record.encryptedEmail), password: decrypt(record.encryptedPassword) }
  } catch (error) {
    logger.error('[Biometric] 获取凭证失败:', error)
    return null
  }
}

export async function clearCredential(): Promise<void> {
  try {
    getBiometricStore().set('credential', null)
    logger.info('[Biometric] 凭证已清除')
  } catch (error) {
    logger.error('[Biometric] 清除凭证失败:', error)
  }
}

export async function hasCredential(): Promise<boolean> {
  try {
    return getBiometricStore().get('credential') != null
  } catch {
    return false
  }
}

/** Fields that begin with "plain:" were stored without encryption; they are only read. */
function decrypt(field: string): string {
  const bytes = Buffer.from(field, 'base64')
  const text = bytes.toString('utf8')
  if (text.startsWith(PLAIN_MARK)) return text.slice(PLAIN_MARK.length)
  if (!safeStorage.isEncryptionAvailable()) throw new Error('The secure storage is unavailable')
  return safeStorage.decryptString(bytes)
}

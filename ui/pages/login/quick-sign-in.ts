import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { apiRequest } from '../../base/host/api-request'
import { authApi } from '../../base/cloud/auth-api'
import { isAbortError } from '../../base/cloud/request-failures'
import { finishSignIn } from './finish-sign-in'

const orFalse = (answer: Promise<boolean>) => answer.catch(() => false)

const isAvailable = () => orFalse(apiRequest('biometric:isAvailable'))
const isEnabled = () => orFalse(apiRequest('biometric:isEnabled'))
const saveCredential = (email: string, password: string) =>
  orFalse(apiRequest('biometric:saveCredential', email, password))

/** Saves a password that has just worked for the quick sign-in, if the system can check a fingerprint or face. */
export async function rememberPassword(email: string, password: string): Promise<void> {
  if (await isAvailable()) await saveCredential(email, password)
}

/** Replaces the saved password by the new one, if there is a saved one. */
export async function replaceRememberedPassword(email: string, password: string): Promise<void> {
  if (await isEnabled()) await saveCredential(email, password)
}

/** `run` shows that the cloud is being asked. */
export type QuickSignIn = (run: (signIn: () => Promise<void>) => Promise<void>) => Promise<void>

/**
 * Signs in with the saved password after the system has checked the user's fingerprint or face.
 * The returned function offers that, at most once each time the screen is opened; undefined while it isn't possible.
 */
export function useQuickSignIn(): QuickSignIn | undefined {
  const { t } = useTranslation('login')
  const [possible, setPossible] = useState(false)
  const tried = useRef(false)

  useEffect(() => {
    void (async () => setPossible((await isAvailable()) && (await isEnabled())))()
  }, [])

  const signIn = async () => {
    const credential = await apiRequest('biometric:getCredential').catch(() => null)
    if (!credential) return void toast.error(t('login.biometric.credentialExpired'))
    try {
      const { accessToken } = await authApi.loginByEmailPassword(credential)
      await finishSignIn(credential.email, accessToken, t('login.toast.loginSuccess'))
    } catch (error) {
      if (isAbortError(error)) return // the user has signed in by hand meanwhile
      console.warn('[Login] Quick sign-in:', error)
      toast.error(t('login.biometric.authFailed'))
    }
  }
  const offer: QuickSignIn = async run => {
    if (tried.current) return
    tried.current = true
    if (await orFalse(apiRequest('biometric:authenticate', t('login.biometric.authReason'))))
      await run(signIn)
  }
  return possible ? offer : undefined
}

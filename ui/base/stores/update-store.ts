import { errorText } from '#contract/error-text'
import { DOWNLOAD_TIMEOUT, NO_PACKAGE, type OtaDownloadProgress } from '#contract/updates'
import { create } from 'zustand'
import { combine, persist } from 'zustand/middleware'
import { toast } from '../chrome/toast'
import { useAuthStore } from '../cloud/auth-store'
import { describeFailure, type CloudPostOptions } from '../cloud/cloud'
import { isAbortError } from '../cloud/request-failures'
import { sessionSignal } from '../cloud/session-token'
import { callUserService } from '../cloud/user-service'
import { askBeforeExit } from '../dialogs/ask-before-exit'
import { apiRequest } from '../host/api-request'
import { errorWords, knownWords } from '../host/error-words'
import { getTranslator } from '../i18n/i18n'
import { withLabel } from '../i18n/with-label'
import { pageStorage } from '../page-storage'
import { readUpdate, type AppUpdate } from './app-update'
import { useSettingsStore } from './settings-store'

const AUTO_CHECK_AFTER_MS = 10_000
const AUTO_DOWNLOAD_AFTER_MS = 1000
const END_WITHIN_MS = 10_000

/** All messages about updates share one toast; `undefined` removes the parts that the last message had. */
export const UPDATE_TOAST = { id: 'update', description: undefined, action: undefined }

type UpdateStatus =
  | 'idle'
  | 'checking'
  | 'not-available'
  | 'available'
  | 'downloading'
  | 'downloaded'
  | 'installing'
  | 'error'

const t = getTranslator()

let started: Promise<void> | undefined

/** The application's own updates: the cloud names them, the service process fetches and installs them. */
export const useUpdateStore = create(
  persist(
    combine(
      {
        status: 'idle' as UpdateStatus,
        currentVersion: '0.0.0',
        /** What the last check has found. */
        update: undefined as AppUpdate | undefined,
        progress: undefined as OtaDownloadProgress | undefined,
        /** Why the last check failed, for the user. */
        error: undefined as string | undefined,
      },
      (set, get) => {
        const start = async () => {
          window.bridge.ipc.on('update:download-progress', progress => {
            if (get().status === 'downloading') set({ progress })
          })
          setTimeout(() => {
            if (useSettingsStore.getState().autoCheckUpdate && useAuthStore.getState().isLoggedIn)
              void checkForUpdates()
          }, AUTO_CHECK_AFTER_MS)
          set({ currentVersion: await apiRequest('update:version') })
        }

        /** Does nothing during a download or an installation. A downloaded package stays ready if the check fails. */
        const checkForUpdates = async () => {
          await init()
          const { status, update: known, currentVersion } = get()
          if (status === 'checking' || status === 'downloading' || status === 'installing') return
          const ready = status === 'downloaded' ? known : undefined
          set({ status: 'checking', error: undefined })
          try {
            const update = await findUpdate(currentVersion)
            if (ready && update?.version === ready.version) return set({ status: 'downloaded' })
            set({ status: update ? 'available' : 'not-available', update })
            if (!update) return
            toast.success(t('updates.status.available', { version: update.version }), {
              ...UPDATE_TOAST,
              duration: 3000,
            })
            if (useSettingsStore.getState().autoDownloadUpdate)
              setTimeout(() => void downloadUpdate(), AUTO_DOWNLOAD_AFTER_MS)
          } catch (failure) {
            // The user has signed out: nobody waits for the result any more.
            if (isAbortError(failure)) return set({ status: ready ? 'downloaded' : 'idle' })
            console.warn('[Update Store] The check failed:', failure)
            const error = describeFailure(failure)
            // The cloud client has already shown most failures.
            if (!(failure as { handled?: boolean }).handled)
              toast.error(withLabel(t('settings:updates.status.failed'), error))
            set(ready ? { status: 'downloaded' } : { status: 'error', error })
          }
        }

        const downloadUpdate = async () => {
          const { status, update } = get()
          if (status !== 'available' || !update) return
          const { url, filename, size, digest, version } = update
          const progress = { transferred: 0, total: size, percent: 0, bytesPerSecond: 0, delta: 0 }
          set({ status: 'downloading', progress })
          try {
            const result = await apiRequest('update:downloadFile', url, filename, size, digest)
            if (!result.success) return await giveUp(result.error, result.logPath)
            set({ status: 'downloaded' })
            toast.success(t('updates.status.downloaded', { version }), {
              ...UPDATE_TOAST,
              duration: 5000,
              action: { label: t('updates.action.install'), onClick: installUpdate },
            })
          } catch (failure) {
            await giveUp(errorText(failure), null)
          }
        }

        const giveUp = async (reason: string, logPath: string | null) => {
          set({ status: 'available' })
          tellDownloadFailure(reason, logPath)
          // The package may have a new address by now, which the user's next attempt needs.
          const update = await findUpdate(get().currentVersion, { showError: false }).catch(() => undefined)
          if (update && get().status === 'available') set({ update })
        }

        /** Ends the application, unless the installation fails. */
        const installUpdate = () => askBeforeExit(install)

        const install = async () => {
          if (get().status !== 'downloaded') return
          set({ status: 'installing' })
          try {
            const result = await apiRequest('update:install')
            if (!result.success) throw new Error(result.error)
            // If the application still runs then, the system's installer is open, and the user may have closed it.
            setTimeout(() => set({ status: 'downloaded' }), END_WITHIN_MS)
          } catch (failure) {
            console.warn('[Update Store] The installation failed:', failure)
            toast.error(t('updates.status.installFailed'), {
              ...UPDATE_TOAST,
              description: knownWords(failure),
            })
            set({ status: errorText(failure).includes(NO_PACKAGE) ? 'available' : 'downloaded' })
          }
        }

        /** Finds out which version runs; the checks for updates wait for that. */
        const init = () =>
          (started ??= start().catch((failure: unknown) => {
            console.warn('[Update Store] The running version is unknown:', failure)
          }))

        return { init, checkForUpdates, downloadUpdate, installUpdate }
      },
    ),
    {
      name: 'ternwick-update',
      storage: pageStorage(),
      partialize: ({ currentVersion }) => ({ currentVersion }),
    },
  ),
)

async function findUpdate(
  currentVersion: string,
  options?: CloudPostOptions,
): Promise<AppUpdate | undefined> {
  const { architecture } = await apiRequest('system:getArchitecture')
  const question = { deviceType: 'aimeeting', productId: '24121648149', currentVersion }
  const answer = await callUserService('user/check-update', question, {
    ...options,
    signal: sessionSignal(),
  })
  return readUpdate(answer, currentVersion, { platform: window.bridge.platform, architecture })
}

function tellDownloadFailure(reason: string, logPath: string | null): void {
  const isTimeout = reason.includes(DOWNLOAD_TIMEOUT)
  const logWords = logPath && t('updates.log', { path: logPath })
  toast.error(t(`settings:updates.status.${isTimeout ? 'downloadTimeout' : 'downloadFailed'}`), {
    ...UPDATE_TOAST,
    duration: 12_000,
    description: logWords ? [knownWords(reason), logWords].filter(Boolean).join(' ') : errorWords(reason),
    ...(logPath && {
      action: {
        label: t('updates.action.openLog'),
        onClick: () => void apiRequest('shell:showItemInFolder', logPath),
      },
    }),
  })
}

/** Deletes what this store has saved. Nothing more is saved until the next load, since any change would bring it back. */
export function clearUpdateCache(): void {
  useUpdateStore.persist.clearStorage()
  useUpdateStore.persist.setOptions({
    storage: { getItem: () => null, setItem: () => undefined, removeItem: () => undefined },
  })
}

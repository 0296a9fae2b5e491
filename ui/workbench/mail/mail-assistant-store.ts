import type {
  MailConfigStatus,
  MailConfigUpdate,
  MailDependencyStatus,
  MailTestResult,
} from '#contract/mail-assistant'
import { errorText } from '#contract/error-text'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { sessionSignal } from '../../base/cloud/session-token'
import { callRoute, hostApiFetch } from '../../base/host/host-api'
import { renewableSignal } from '../../base/renewable-signal'

const initial = {
  /** The mailbox as it was last heard of. Passwords never come back. */
  configStatus: undefined as MailConfigStatus | undefined,
  /** The packages that the mail skill needs. */
  dependencyStatus: undefined as MailDependencyStatus | undefined,
  loading: false,
  saving: false,
  testingImap: false,
  testingSmtp: false,
  checkingDependencies: false,
  installingDependencies: false,
  /** Of the settings as they are now. */
  lastImapTest: undefined as MailTestResult | undefined,
  lastSmtpTest: undefined as MailTestResult | undefined,
  /** For the agent: the chat takes it over as a draft. */
  pendingPrompt: undefined as string | undefined,
  /** The user is busy with their mail. */
  sessionActive: false,
}

type State = typeof initial
type Busy = { [Key in keyof State]: State[Key] extends boolean ? Key : never }[keyof State]

const API = '/api/mail-assistant'

export const useMailAssistantStore = create(
  combine(initial, (set, get) => {
    /** Checks of settings that have been replaced are no longer wanted. */
    const checks = renewableSignal()

    /** Every request alike. When it is no longer wanted its answer changes nothing, and the caller's work ends here. */
    async function keep<Field extends keyof State, Answer extends State[Field]>(
      busy: Busy,
      field: Field,
      request: Promise<Answer>,
      signal = sessionSignal(),
    ): Promise<Answer> {
      set({ [busy]: true })
      try {
        const answer = await request
        signal.throwIfAborted()
        set({ [field]: answer })
        return answer
      } finally {
        if (!signal.aborted) set({ [busy]: false })
      }
    }

    const forgetChecks = () => {
      checks.renew()
      set({ testingImap: false, testingSmtp: false, lastImapTest: undefined, lastSmtpTest: undefined })
    }
    /** A check that couldn't be made has failed, too. */
    const test = (path: string): Promise<MailTestResult> =>
      hostApiFetch<MailTestResult>(`${API}/${path}`, { method: 'POST' }).catch((error: unknown) => ({
        success: false,
        message: '',
        error: errorText(error),
      }))

    const forget = () => {
      checks.renew()
      set(initial)
    }
    addSessionSteps({ beforeSignIn: forget, signedOut: forget })

    return {
      loadConfig: async () => {
        await keep('loading', 'configStatus', callRoute<MailConfigStatus>('GET', `${API}/config`))
      },
      /** Rejects when nothing was saved. */
      saveConfig: async (update: MailConfigUpdate) => {
        const saved = callRoute<MailConfigStatus>('PUT', `${API}/config`, update)
        const status = await keep('saving', 'configStatus', saved)
        forgetChecks()
        return status
      },
      loadDependencyStatus: async () => {
        const status = hostApiFetch<MailDependencyStatus>(`${API}/dependencies`)
        await keep('checkingDependencies', 'dependencyStatus', status)
      },
      /** A failure is an answer, too, as it is of the checks. */
      installDependencies: () => {
        const status = hostApiFetch<MailDependencyStatus>(`${API}/dependencies/install`, { method: 'POST' })
        return keep('installingDependencies', 'dependencyStatus', status)
      },
      testImap: () => keep('testingImap', 'lastImapTest', test('test-imap'), checks.current()),
      testSmtp: () => keep('testingSmtp', 'lastSmtpTest', test('test-smtp'), checks.current()),
      setPendingPrompt: (prompt: string | undefined) =>
        set({ pendingPrompt: prompt, ...(prompt && { sessionActive: true }) }),
      /** A prompt is handed over once. */
      consumePendingPrompt: () => {
        const { pendingPrompt } = get()
        set({ pendingPrompt: undefined })
        return pendingPrompt
      },
      setSessionActive: (sessionActive: boolean) => set({ sessionActive }),
      /** The page has been opened. Checks that went well are no news any more. */
      openSession: () => {
        set({ sessionActive: true })
        if (get().lastImapTest?.success && get().lastSmtpTest?.success) forgetChecks()
      },
    }
  }),
)

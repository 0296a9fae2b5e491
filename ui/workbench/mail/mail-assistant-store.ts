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
import { askRoute, callRoute } from '../../base/host/host-api'
import { renewableSignal } from '../../base/renewable-signal'

const initial = {
  /** The mailbox's settings as last loaded. They never contain the passwords. */
  configStatus: undefined as MailConfigStatus | undefined,
  /** The packages that the mail skill needs. */
  dependencyStatus: undefined as MailDependencyStatus | undefined,
  loading: false,
  saving: false,
  testingImap: false,
  testingSmtp: false,
  checkingDependencies: false,
  installingDependencies: false,
  /** The results of the last checks, as long as the settings haven't changed since. */
  lastImapTest: undefined as MailTestResult | undefined,
  lastSmtpTest: undefined as MailTestResult | undefined,
  /** A prompt for the agent, which the chat takes over as a draft. */
  pendingPrompt: undefined as string | undefined,
  /** Whether the chat shows the ways back to the mail assistant. */
  sessionActive: false,
}

type State = typeof initial
type Busy = { [Key in keyof State]: State[Key] extends boolean ? Key : never }[keyof State]

export const useMailAssistantStore = create(
  combine(initial, (set, get) => {
    /** Renewed when other settings are saved, so that late results of earlier checks are dropped. */
    const checks = renewableSignal()

    /**
     * Sets `busy` during the request and puts its answer into `field`. If `signal` is aborted meanwhile, the answer is
     * dropped and the promise rejects, so that the caller doesn't go on either.
     */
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
    /** A check that couldn't be made counts as failed. */
    const test = (server: 'imap' | 'smtp'): Promise<MailTestResult> =>
      askRoute(`POST /api/mail-assistant/test-${server}`).catch((error: unknown) => ({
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
        await keep('loading', 'configStatus', callRoute('GET /api/mail-assistant/config'))
      },
      /** Rejects when nothing was saved. */
      saveConfig: async (update: MailConfigUpdate) => {
        const saved = callRoute('PUT /api/mail-assistant/config', { body: update })
        const status = await keep('saving', 'configStatus', saved)
        forgetChecks()
        return status
      },
      loadDependencyStatus: async () => {
        const status = askRoute('GET /api/mail-assistant/dependencies')
        await keep('checkingDependencies', 'dependencyStatus', status)
      },
      /** Resolves also when the installation fails: the answer then gives the reason. */
      installDependencies: () => {
        const status = askRoute('POST /api/mail-assistant/dependencies/install')
        return keep('installingDependencies', 'dependencyStatus', status)
      },
      testImap: () => keep('testingImap', 'lastImapTest', test('imap'), checks.current()),
      testSmtp: () => keep('testingSmtp', 'lastSmtpTest', test('smtp'), checks.current()),
      setPendingPrompt: (prompt: string | undefined) =>
        set({ pendingPrompt: prompt, ...(prompt && { sessionActive: true }) }),
      /** Answers the prompt and forgets it, so that the chat takes it over only once. */
      consumePendingPrompt: () => {
        const { pendingPrompt } = get()
        set({ pendingPrompt: undefined })
        return pendingPrompt
      },
      setSessionActive: (sessionActive: boolean) => set({ sessionActive }),
      /** Called when the mail assistant is opened. Of earlier checks, only those that have failed still say something. */
      openSession: () => {
        const { lastImapTest, lastSmtpTest } = get()
        set({
          sessionActive: true,
          lastImapTest: lastImapTest?.success ? undefined : lastImapTest,
          lastSmtpTest: lastSmtpTest?.success ? undefined : lastSmtpTest,
        })
      },
    }
  }),
)

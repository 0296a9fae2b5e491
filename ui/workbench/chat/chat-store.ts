import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { toast } from '../../base/chrome/toast'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { pause } from '../../base/pause'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { toApiRequestError } from '../../base/host/api-error'
import { getTranslator } from '../../base/i18n/i18n'
import { renewableSignal } from '../../base/renewable-signal'
import { addGatewayListener } from '../../base/stores/gateway-listeners'
import { useAgentsStore } from '../agents/agents-store'
import { damped } from '../damped'
import type { AttachedFile, ChatMessage } from './chat-message'
import {
  askForFirstQuestion,
  askForSessions,
  askForTalk,
  askToStop,
  deleteStoredTalk,
  HISTORY_LENGTH,
  sendToAgent,
  type Attachment,
} from './chat-requests'
import {
  newConversation,
  nextConversation,
  nextDeadline,
  type Conversation,
  type ConversationEvent,
} from './conversation-rules'
import { readAgentNotification, readChatMessage, repeatedEvents, type SessionEvent } from './gateway-events'
import { calmUpdates } from './calm-updates'
import { loadMissingPreviews, rememberFiles, withKnownPreviews } from './previews'
import { isNew, noSessions, withListed, withoutNews, withoutSession, withSession } from './known-sessions'
import {
  agentIdFromSessionKey,
  isMainSession,
  MAIN_SESSION,
  mainSessionKeyForAgent,
  newSessionKey,
} from './session-keys'
import { labelLoader } from './session-labels'
import { labelFrom, type ChatSession } from './session-list'
import { shownText } from './shown-text'
import { readableMessages } from './stored-messages'

const HISTORY_PAUSE_MS = 800
const LIST_PAUSE_MS = 1200
/** The loading sign goes after this time, even if the gateway still hangs. */
const LOADING_SHOWN_MS = 15_000
const REFRESH_SHOWN_MS = 500

const initial = {
  ...newConversation,
  loading: false,
  refreshing: false,
  /** The talk has messages, but none could be loaded. */
  loadFailed: false,
  ...noSessions,
  /** "waiting" until the gateway's list of talks has come for the first time. */
  sessionsState: 'waiting' as 'waiting' | 'there' | 'failed',
  currentSessionKey: MAIN_SESSION,
  currentAgentId: agentIdFromSessionKey(MAIN_SESSION),
  showThinking: true,
}
type State = typeof initial

/** Whether nothing was ever said in the open talk. */
const isUnused = (state: State) => state.messages.length === 0 && isNew(state, state.currentSessionKey)

const formatChatError = (error: unknown, otherwise = '请求失败，请稍后重试。'): string =>
  toApiRequestError(error).message.trim() || otherwise

/** Most failures of the gateway are over a moment later. */
const askTwice = <T>(ask: () => Promise<T>, wanted?: AbortSignal) =>
  askUntilAnswered(ask, wanted, { tries: 2, isLost: () => true })

/** The talks with the runtime's agents, and the one that is open. */
export const useChatStore = create(
  combine(initial, (set, get) => {
    /** The open talk, always up to date. While an answer grows, the store's copy follows a moment later. */
    let talk: Conversation = newConversation
    const { soon: showSoon, now: show } = calmUpdates(() => set(talk))
    /** Renewed with each talk that is opened, so that late answers for the talk before change nothing. */
    const open = renewableSignal()
    let loadStored = storedLoader(MAIN_SESSION)
    let deadline: ReturnType<typeof setTimeout> | undefined
    const isRepeated = repeatedEvents()
    const lookedAt = new WeakSet<ChatMessage>()

    function happen(event: ConversationEvent): void {
      const { conversation, reload } = nextConversation(talk, event, Date.now())
      talk = conversation
      if (event.is === 'told' && event.state === 'delta') showSoon()
      else show()
      clearTimeout(deadline)
      const due = nextDeadline(talk)
      if (due < Infinity) deadline = setTimeout(() => happen({ is: 'time' }), Math.max(due - Date.now(), 0))
      if (reload) void loadHistory(true)
    }

    function openSession(key: string): void {
      const state = get()
      const known = isUnused(state) ? withoutSession(state, state.currentSessionKey) : state
      open.renew()
      loadStored = storedLoader(key)
      clearTimeout(deadline)
      talk = newConversation
      set({
        ...withSession(known, key),
        currentSessionKey: key,
        currentAgentId: agentIdFromSessionKey(key),
        loading: false,
        loadFailed: false,
      })
      show()
    }

    function switchSession(key: string): void {
      if (key === get().currentSessionKey) return
      openSession(key)
      void loadHistory()
    }

    /** Makes the function that loads the talk from the runtime's own record, and rejects when that fails. */
    function storedLoader(key: string): () => Promise<void> {
      const signal = open.current()
      return damped(async () => {
        const asked = talk.messages
        const stored = await askTwice(() => askForTalk(key), signal)
        if (signal.aborted) return
        const messages = readableMessages(stored)
        set({ loadFailed: false })
        happen({ is: 'loaded', messages, asked, last: stored.at(-1) })
        // The talk was deleted elsewhere. It now counts as unused, and leaves the list when another talk is opened.
        if (talk.messages.length === 0) set(withoutNews(get(), key))
        const question = messages.find(({ role }) => role === 'user')
        if (question && stored.length < HISTORY_LENGTH) setLabel(key, shownText(question))
        setActivity(key, messages.at(-1)?.timestamp)
        void showPreviews(signal)
      }, HISTORY_PAUSE_MS)
    }

    /** `quiet`: the user hasn't asked for it, and sees no loading sign. */
    async function loadHistory(quiet = false): Promise<void> {
      const signal = open.current()
      const end = (changes: { loadFailed?: boolean } = {}) =>
        quiet || signal.aborted || set({ loading: false, ...changes })
      if (!quiet) {
        happen({ is: 'failed', error: '' })
        set({ loading: true })
      }
      // While the gateway hangs, the talk must not look as if it had no messages: they may still come.
      const patience = setTimeout(() => end({ loadFailed: talk.messages.length === 0 }), LOADING_SHOWN_MS)
      try {
        await loadStored()
      } catch (error) {
        console.warn('Failed to load chat history:', error)
        if (signal.aborted) return
        if (talk.messages.length === 0) set({ loadFailed: true })
        else if (!quiet) happen({ is: 'failed', error: formatChatError(error) })
      } finally {
        clearTimeout(patience)
        end()
      }
    }

    /** Looks at each message only once, so that a missing file isn't asked for again and again. */
    async function showPreviews(signal: AbortSignal): Promise<void> {
      const messages = talk.messages.filter(message => !lookedAt.has(message))
      for (const message of messages) lookedAt.add(message)
      try {
        const isNews = await loadMissingPreviews(messages)
        if (!isNews || signal.aborted) return
        talk = { ...talk, messages: withKnownPreviews(talk.messages) }
        show()
      } catch (error) {
        console.warn('[loadMissingPreviews] Failed:', error)
      }
    }

    function setLabel(key: string, words: string): void {
      const label = labelFrom(words)
      if (label && !isMainSession(key) && get().sessionLabels[key] !== label)
        set({ sessionLabels: { ...get().sessionLabels, [key]: label } })
    }

    /** Keeps the newer time: the gateway's list may give a later one than the talk's last message. */
    function setActivity(key: string, time = 0): void {
      const { sessionLastActivity: before } = get()
      if (time > (before[key] ?? 0)) set({ sessionLastActivity: { ...before, [key]: time } })
    }

    const loadSessions = damped(async () => {
      try {
        takeSessions(await askTwice(askForSessions))
      } catch (error) {
        console.warn('Failed to load sessions:', error)
        if (get().sessionsState === 'waiting') set({ sessionsState: 'failed' })
      }
    }, LIST_PAUSE_MS)

    const newLabelLoader = () => labelLoader(async key => setLabel(key, await askForFirstQuestion(key)))
    let loadLabels = newLabelLoader()

    function takeSessions(listed: ChatSession[]): void {
      const { known, key } = withListed(get(), get().currentSessionKey, listed)
      set({ ...known, sessionsState: 'there' })
      switchSession(key)
      loadLabels(listed.filter(session => !isMainSession(session.key)))
    }

    /**
     * Whether an event belongs to the open talk. Some runtimes leave the talk's key out, or write it differently from
     * their list; then the run decides.
     */
    const isHere = ({ sessionKey, runId }: { sessionKey: string; runId: string }): boolean =>
      sessionKey === get().currentSessionKey ||
      (talk.sending && (runId ? runId === talk.activeRunId : !sessionKey))

    function takeEvent(event: SessionEvent): void {
      if (isHere(event)) {
        if (!isRepeated(event, Date.now())) happen({ is: 'told', ...event })
      } else if (!event.sessionKey && event.state === 'final') void loadHistory(true)
    }

    addGatewayListener({
      chatMessage: payload => {
        const event = readChatMessage(payload)
        if (event) takeEvent(event)
      },
      agentNotification: notification => {
        const told = readAgentNotification(notification)
        const { event, phase, runId, sessionKey } = told
        if (event) takeEvent(event)
        if (!phase) return
        if (phase === 'started' && isHere(told) && runId) happen({ is: 'told', state: 'started', runId })
        if (phase === 'over' && isHere(told)) happen({ is: 'over', runId })
        if (sessionKey && !(isHere(told) && get().sessions.some(({ key }) => key === sessionKey)))
          void loadSessions()
      },
      interrupted: reason => happen({ is: 'interrupted', reason }),
    })

    addSessionSteps({
      signedOut: () => {
        openSession(MAIN_SESSION)
        set(initial)
        loadLabels = newLabelLoader()
      },
    })

    return {
      /** Loads the list of talks and the open one, as soon as the gateway runs. */
      connect: async () => {
        const signal = open.current()
        await loadSessions()
        if (!signal.aborted) await loadHistory(talk.messages.length > 0)
      },
      loadSessions,
      switchSession,
      /** Opens a new talk with the present agent, and answers its key. */
      newSession: (): string => {
        const key = newSessionKey(get().currentAgentId, Date.now())
        openSession(key)
        return key
      },
      /** Called when the user leaves the chat: an unused talk then leaves the list. */
      cleanupEmptySession: () => {
        if (isUnused(get())) set(withoutSession(get(), get().currentSessionKey))
      },
      /** Rejects when the talk couldn't be deleted. */
      deleteSession: async (key: string) => {
        await deleteStoredTalk(key)
        const left = withoutSession(get(), key)
        set(left)
        if (get().currentSessionKey === key) {
          openSession(left.sessions[0]?.key ?? MAIN_SESSION)
          void loadHistory()
        }
        // A list that is on its way may still contain the deleted talk.
        void loadSessions()
      },
      loadHistory,
      /** Answers false when the open talk's agent hasn't got the message, which then is no part of the talk. */
      sendMessage: async (
        words: string,
        attachments: readonly Attachment[] = [],
        targetAgentId?: string | null,
      ): Promise<boolean> => {
        const message = words.trim()
        if (!message && attachments.length === 0) return true
        if (targetAgentId)
          switchSession(mainSessionKeyForAgent(targetAgentId, useAgentsStore.getState().agents))
        const { currentSessionKey: key, sessionLabels } = get()
        const signal = open.current()
        const sentAt = Date.now()
        const files = attachments.map(fileOf)
        rememberFiles(files)
        if (!sessionLabels[key] && !talk.messages.some(({ role }) => role === 'user')) setLabel(key, message)
        setActivity(key, sentAt)
        happen({ is: 'sent', message: questionOf(message || '(file attached)', files, sentAt) })
        try {
          const runId = await sendToAgent(key, message, attachments)
          if (runId && !signal.aborted) happen({ is: 'taken', sentAt, runId })
        } catch (failure) {
          const error = formatChatError(failure, getTranslator('chat')('errors.notSent'))
          const mayAnswer = error.includes('RPC timeout: chat.send')
          if (signal.aborted) {
            if (!mayAnswer) toast.error(error)
            return true
          }
          happen({ is: 'refused', sentAt, error, mayAnswer })
          if (talk.messages.length === 0) set(withoutNews(get(), key))
          return mayAnswer
        }
        return true
      },
      abortRun: async () => {
        const signal = open.current()
        happen({ is: 'stopped' })
        try {
          await askToStop(get().currentSessionKey)
        } catch (error) {
          if (!signal.aborted) happen({ is: 'failed', error: formatChatError(error) })
        }
      },
      /** The sign of refreshing stays long enough to be seen, and goes even if the gateway hangs. */
      refresh: async () => {
        set({ refreshing: true })
        const work = Promise.all([loadHistory(), loadSessions(), pause(REFRESH_SHOWN_MS)])
        await Promise.race([work, pause(LOADING_SHOWN_MS)])
        set({ refreshing: false })
      },
      toggleThinking: () => set({ showThinking: !get().showThinking }),
      clearError: () => happen({ is: 'failed', error: '' }),
    }
  }),
)

const fileOf = ({ stagedPath, preview, fileName, mimeType, fileSize }: Attachment): AttachedFile => ({
  fileName,
  mimeType,
  fileSize,
  preview: preview ?? undefined,
  filePath: stagedPath,
})

const questionOf = (text: string, files: AttachedFile[], timestamp: number): ChatMessage => ({
  role: 'user',
  content: [{ type: 'text', text }],
  timestamp,
  key: crypto.randomUUID(),
  unstored: true,
  ...(files.length > 0 && { _attachedFiles: files }),
})

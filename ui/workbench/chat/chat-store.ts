import { MAIN_AGENT_ID, type AgentsSnapshot } from '#contract/agents'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { toast } from '../../base/chrome/toast'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { useAuthStore } from '../../base/cloud/auth-store'
import { whenOwnRecordsGo } from '../../base/cloud/own-records'
import { pause } from '../../base/pause'
import { toApiRequestError } from '../../base/host/api-error'
import { errorWords, isReason } from '../../base/host/error-words'
import { getTranslator } from '../../base/i18n/i18n'
import { renewableSignal } from '../../base/renewable-signal'
import { addGatewayListener } from '../../base/stores/gateway-listeners'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { useAgentsStore } from '../agents/agents-store'
import { damped } from '../damped'
import { isQuestion, type AttachedFile, type ChatMessage } from './chat-message'
import {
  askForHomeFolder,
  askForNews,
  askForOutline,
  askForSessions,
  askForTalk,
  askToStop,
  copyTaskTalk,
  deleteStoredTalk,
  HISTORY_LENGTH,
  sendToAgent,
  takeBack,
  type Attachment,
} from './chat-requests'
import {
  endsRun,
  newConversation,
  nextConversation,
  nextDeadline,
  type Conversation,
  type ConversationEvent,
} from './conversation-rules'
import {
  readAgentNotification,
  readChatMessage,
  readStoredStep,
  repeatedEvents,
  type SessionEvent,
} from './gateway-events'
import { calmUpdates } from './calm-updates'
import { noteDeletion } from './deleted-talks'
import { keepDrafts, keptDrafts } from './kept-drafts'
import { loadMissingPreviews, rememberFiles, withKnownPreview, withKnownPreviews } from './previews'
import {
  agentIdFromSessionKey,
  isCronSessionKey,
  isMainSession,
  MAIN_SESSION,
  mainSessionKeyForAgent,
  openedAt,
} from './session-keys'
import { labelLoader } from './session-labels'
import { labelFrom } from './session-list'
import { shownText } from './shown-text'
import { readableMessages } from './stored-messages'
import {
  draftIn,
  isNew,
  nextTalks,
  noTalks,
  type Draft,
  type SentMessage,
  type StagedAttachment,
  type TalksEvent,
} from './talk-rules'

const HISTORY_PAUSE_MS = 800
const LIST_PAUSE_MS = 1200
/** The loading sign goes after this time, even if the gateway still hangs. */
const LOADING_SHOWN_MS = 15_000
/** A question on its way is shown after this time, even if the messages before it are still being loaded. */
const QUESTION_HIDDEN_MS = 1000
const REFRESH_SHOWN_MS = 500
/** The runtime has taken up a changed configuration after this time. */
const TAKING_UP_MS = 1000

const initial = {
  ...newConversation,
  ...noTalks,
  /** The record of the open talk. "missing": it can't be had now, and only what has come since is shown. */
  record: 'waiting' as 'waiting' | 'there' | 'missing',
  refreshing: false,
  /** "waiting" until the gateway's list of talks has come for the first time. */
  sessionsState: 'waiting' as 'waiting' | 'there' | 'failed',
  currentAgentId: agentIdFromSessionKey(MAIN_SESSION),
  showThinking: true,
}

/** After a reload of the window the same talk is open. */
const { newTalks = [], ...kept } = keptDrafts()
const firstKey = kept.currentSessionKey ?? MAIN_SESSION
const keptKeys = [firstKey, ...Object.keys(kept.drafts ?? {})]
const restored = {
  ...initial,
  ...kept,
  currentAgentId: agentIdFromSessionKey(firstKey),
  record: newTalks.includes(firstKey) ? ('there' as const) : initial.record,
  // Something may have been said in the others. Only the gateway's list tells.
  sessionLastActivity: Object.fromEntries(
    keptKeys.filter(key => openedAt(key) && !newTalks.includes(key)).map(key => [key, openedAt(key)]),
  ),
}

const formatChatError = (error: unknown, otherwise = getTranslator('chat')('errors.requestFailed')): string =>
  errorWords(toApiRequestError(error).message.trim()) || otherwise

/** The connection to the gateway was lost, and with it everything that waited for an answer. */
const isCutOff = (failure: unknown) => isReason(failure, 'gatewayOff')

/** Tells the gateway from one that ran before it. Not for comparing times: the clock may have been set since. */
const presentGateway = () => useGatewayStore.getState().status.connectedAt ?? 0

/** Most failures of the gateway are over a moment later. */
const askTwice = <T>(ask: () => Promise<T>, wanted?: AbortSignal) =>
  askUntilAnswered(ask, wanted, { tries: 2, isLost: () => true })

/** The talks with the runtime's agents, and the one that is open. */
export const useChatStore = create(
  combine(restored, (set, get) => {
    /** The open talk, always up to date. While an answer grows, the store's copy follows a moment later. */
    let talk: Conversation = newConversation
    const { soon: showSoon, now: show } = calmUpdates(() => set(talk))
    /** Renewed with each talk that is opened, so that late answers for the talk before change nothing. */
    const open = renewableSignal()
    /** Renewed when a talk is deleted, which a list that is on its way may still contain. */
    const listing = renewableSignal()
    let loadStored = storedLoader(firstKey)
    let deadline: ReturnType<typeof setTimeout> | undefined
    const isRepeated = repeatedEvents()
    /** Their ends may be told again, or late, when the next answer in the talk is already under way. */
    const endedRuns = new Set<string>()
    const lookedAt = new WeakSet<ChatMessage>()
    /** The messages whose answers are awaited, and of whose runs nothing was heard yet. By the runs' ids. */
    const unbegun = new Map<string, SentMessage>()

    function happen(event: ConversationEvent): void {
      // Not the time of day: after a sleep, or when the clock is set, an answer would count as overdue.
      const now = performance.now()
      const { sending: wasAnswering, activeRunId } = talk
      const { conversation, reload } = nextConversation(talk, event, now)
      talk = conversation
      const endedRunId = activeRunId || talk.endedRunId
      // A run may go on after an error.
      if (talk.sending) endedRuns.delete(talk.activeRunId)
      else if (endedRunId) endedRuns.add(endedRunId)
      if (event.is === 'told' && event.state === 'delta') showSoon()
      else show()
      clearTimeout(deadline)
      const due = nextDeadline(talk)
      if (due < Infinity) deadline = setTimeout(() => happen({ is: 'time' }), Math.max(due - now, 0))
      if (talk.sending !== wasAnswering) noteAnswer(get().currentSessionKey, talk.sending)
      if (reload) void loadHistory(true)
    }

    const noteAnswer = (key: string, isUnderWay = false) =>
      tellTalks(
        isUnderWay ? { is: 'awaited', key, from: presentGateway() } : { is: 'answered', key, at: Date.now() },
      )

    /** What the gateway tells of a run in another talk than the open one. */
    function noteRun(key: string, runId: string, isUnderWay: boolean): void {
      if (endedRuns.has(runId)) return
      if (runId && !isUnderWay) endedRuns.add(runId)
      noteAnswer(key, isUnderWay)
    }

    function tellTalks(event: TalksEvent): void {
      const before = get().currentSessionKey
      const talks = nextTalks(get(), event)
      set({ ...talks, currentAgentId: agentIdFromSessionKey(talks.currentSessionKey) })
      keepDrafts(talks)
      for (const { id, sessionKey } of unbegun.values())
        if (!(sessionKey in talks.awaitedFrom)) unbegun.delete(id)
      if (talks.currentSessionKey !== before) showTalk()
    }

    /** The gateway has the message with this id, if there is one. */
    function confirm(id: string): void {
      if (get().sentMessages.some(message => message.id === id && message.state !== 'waiting'))
        tellTalks({ is: 'taken', id })
    }

    /** The gateway hasn't got the message: it is in its talk's composer again. */
    function giveBack({ id, sessionKey, sentAt, ...message }: SentMessage, error: string): void {
      tellTalks({ is: 'refused', id })
      if (sessionKey === get().currentSessionKey)
        return happen({ is: 'refused', sentAt, error, mayAnswer: false })
      noteAnswer(sessionKey)
      // A toast would show the words to whoever signs in next.
      if (!useAuthStore.getState().isLoggedIn) return
      const words = labelFrom(message.text) || message.attachments.map(({ fileName }) => fileName).join(', ')
      toast.error(getTranslator('chat')('errors.givenBack', { words }))
    }

    /** The newest message goes first, since each is put before what its talk's composer holds. */
    function giveAllBack(messages: readonly SentMessage[], error: string): void {
      for (const message of messages.toReversed()) giveBack(message, error)
    }

    function leaveTalk(): void {
      open.renew()
      loadStored = storedLoader(get().currentSessionKey)
      clearTimeout(deadline)
      talk = newConversation
      show()
    }

    function showTalk(): void {
      leaveTalk()
      const { currentSessionKey: key, sentMessages } = get()
      if (isNew(get(), key)) return set({ record: 'there' })
      set({ record: 'waiting' })
      goOnWaiting()
      for (const message of sentMessages)
        if (message.sessionKey === key) happen({ is: 'sent', message: questionOf(message) })
      void loadHistory()
    }

    /** The open talk's answer may have begun before the talk was opened, or before a reload of the window. */
    function goOnWaiting(): void {
      const { currentSessionKey: key, awaitedFrom } = get()
      if (!talk.sending && key in awaitedFrom) happen({ is: 'awaited' })
    }

    /** Makes the function that loads the talk from the runtime's own record, and rejects when that fails. */
    function storedLoader(key: string): () => Promise<void> {
      const signal = open.current()
      return damped(async () => {
        const asked = talk.messages
        const [stored, home] = await Promise.all([
          askTwice(() => askForTalk(key), signal),
          askForHomeFolder(),
        ])
        if (signal.aborted) return
        const messages = readableMessages(stored, home)
        set({ record: 'there' })
        happen({ is: 'loaded', messages, asked, last: stored.at(-1) })
        for (const { key: id, unstored } of talk.messages) if (!unstored) confirm(id)
        const firstWords = stored.length < HISTORY_LENGTH ? firstQuestionIn(talk.messages) : undefined
        tellTalks({ is: 'read', key, firstWords, lastAt: messages.at(-1)?.timestamp })
        void showPreviews(signal)
      }, HISTORY_PAUSE_MS)
    }

    /** `quiet`: the user hasn't asked for it, and sees neither a loading sign nor an error. */
    async function loadHistory(quiet = false): Promise<void> {
      const signal = open.current()
      if (!quiet) {
        happen({ is: 'failed', error: '' })
        if (get().record === 'missing') set({ record: 'waiting' })
      }
      // While the gateway hangs, the talk must not look as if it had no messages: they may still come.
      const giveUp = () => signal.aborted || get().record === 'there' || set({ record: 'missing' })
      const hidesWords = talk.sending && saysSomething(talk)
      const patience = setTimeout(giveUp, hidesWords ? QUESTION_HIDDEN_MS : LOADING_SHOWN_MS)
      try {
        await loadStored()
      } catch (error) {
        console.warn('Failed to load chat history:', error)
        giveUp()
        if (!signal.aborted && !quiet && talk.messages.length > 0)
          happen({ is: 'failed', error: formatChatError(error) })
      } finally {
        clearTimeout(patience)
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

    const loadSessions = damped(async () => {
      const askedAt = Date.now()
      const signal = listing.current()
      try {
        const sessions = await askTwice(askForSessions)
        if (signal.aborted) return
        tellTalks({ is: 'listed', sessions, askedAt })
        set({ sessionsState: 'there' })
        // An agent's main talk needs no name. Where the list lacks a talk's time, each answer there brings a new one.
        const untold = sessions.filter(({ key, updatedAt }) => !isMainSession(key) || !updatedAt)
        const { answeredAt } = get()
        loadLabels(untold.map(session => ({ updatedAt: answeredAt[session.key], ...session })))
      } catch (error) {
        console.warn('Failed to load sessions:', error)
        if (get().sessionsState === 'waiting') set({ sessionsState: 'failed' })
      }
    }, LIST_PAUSE_MS)

    const newLabelLoader = () =>
      labelLoader(async key => {
        const outline = await askForOutline(key)
        // A talk that was deleted meanwhile would be in the history again.
        if (get().sessions.some(session => session.key === key)) tellTalks({ is: 'read', key, ...outline })
      })
    let loadLabels = newLabelLoader()

    /**
     * Whether an event belongs to the open talk. Some runtimes leave the talk's key out, or write it differently from
     * their list; then the run decides.
     */
    const isHere = ({ sessionKey, runId }: { sessionKey: string; runId: string }): boolean =>
      sessionKey === get().currentSessionKey ||
      (talk.sending && (runId ? runId === talk.activeRunId : !sessionKey))

    function takeEvent(event: SessionEvent): void {
      confirm(event.runId)
      const message = unbegun.get(event.runId)
      unbegun.delete(event.runId)
      if (message && event.state === 'error') return void askAgain(message, event)
      if (isHere(event)) {
        if (!isRepeated(event, Date.now())) happen({ is: 'told', ...event })
      } else if (!event.sessionKey && event.state === 'final') void loadHistory(true)
      else if (event.sessionKey && endsRun(event)) noteRun(event.sessionKey, event.runId, false)
      else if (event.sessionKey && event.state === 'started') noteRun(event.sessionKey, event.runId, true)
    }

    /**
     * A run may fail before it has begun, as when the runtime is just taking up a new agent. Its question is then asked once
     * more, in the place of the first time.
     */
    async function askAgain(message: SentMessage, failure: SessionEvent): Promise<void> {
      const { sessionKey } = message
      const again: SentMessage = { ...message, id: crypto.randomUUID(), state: 'waiting' }
      tellTalks({ is: 'sentAgain', message: again })
      try {
        await takeBack(sessionKey, message.id)
      } catch (error) {
        console.warn('Failed to ask again:', error)
        if (!isWaiting(again)) return
        tellTalks({ is: 'taken', id: again.id })
        return takeEvent(failure)
      }
      if (isWaiting(again) && get().currentSessionKey === sessionKey)
        happen({ is: 'sent', message: questionOf(message) })
      await pause(TAKING_UP_MS)
      await passOn(again)
    }

    /**
     * Today's runtime lets nobody write in the talk of a scheduled task, and begins it anew with each run. What the user says
     * there goes on in a copy of it.
     */
    async function sendFromTask(message: SentMessage): Promise<void> {
      try {
        await passOn(message, await copyTaskTalk(message.sessionKey))
      } catch (error) {
        const notSent = getTranslator('chat')('errors.notSent')
        if (isWaiting(message)) giveBack(message, formatChatError(error, notSent))
      }
    }

    /** Not when the answer was stopped, the talk deleted, or when somebody else has signed in. */
    const isWaiting = (message: SentMessage) => get().sentMessages.includes(message)

    async function passOn(waiting: SentMessage, sessionKey = waiting.sessionKey): Promise<void> {
      if (!isWaiting(waiting)) return
      const message: SentMessage = { ...waiting, sessionKey, state: undefined }
      tellTalks({ is: 'passedOn', message })
      await send(message)
    }

    async function send(message: SentMessage): Promise<void> {
      const { id, sessionKey, text, attachments, sentAt } = message
      const isOpen = () => get().currentSessionKey === sessionKey
      try {
        const runId = await sendToAgent(sessionKey, id, text.trim(), attachments)
        if (runId && isOpen()) happen({ is: 'taken', sentAt, runId })
        confirm(id)
        if (!get().sessions.some(({ key }) => key === sessionKey)) void loadSessions()
      } catch (failure) {
        // The talk was deleted, somebody else has signed in, or the gateway has the message all the same.
        if (!get().sentMessages.some(sent => sent.id === id)) return
        const notSent = getTranslator('chat')('errors.notSent')
        // The gateway may run again when the user reads why, so its state isn't the reason to name.
        if (isCutOff(failure)) return giveAllBack(get().sentMessages, notSent)
        const error = formatChatError(failure, notSent)
        if (!isReason(failure, 'gatewaySilent')) return giveBack(message, error)
        tellTalks({ is: 'late', id })
        if (isOpen()) happen({ is: 'refused', sentAt, error, mayAnswer: true })
      }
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
        unbegun.delete(runId)
        if (!phase) return
        if (phase === 'started' && isHere(told) && runId) happen({ is: 'told', state: 'started', runId })
        // A task's run has a record of its own until it ends, and is the task's talk from then on.
        if (phase === 'over' && sessionKey.startsWith(`${get().currentSessionKey}:run:`))
          void loadHistory(true)
        if (phase === 'over' && isHere(told)) happen({ is: 'over', runId })
        else if (sessionKey && !isHere(told)) noteRun(sessionKey, runId, phase === 'started')
        if (sessionKey && !(isHere(told) && get().sessions.some(({ key }) => key === sessionKey)))
          void loadSessions()
      },
      messageStored: payload => {
        if (readStoredStep(payload) === get().currentSessionKey) void loadHistory(true)
      },
      interrupted: reason => {
        happen({ is: 'interrupted', reason })
        tellTalks({ is: 'cutOff', at: Date.now() })
        // Nobody will answer them any more. The other messages' requests fail by themselves.
        const late = get().sentMessages.filter(({ state }) => state === 'late')
        giveAllBack(late, reason)
      },
    })

    whenOwnRecordsGo(() => {
      set(initial)
      leaveTalk()
      loadLabels = newLabelLoader()
      unbegun.clear()
    })

    return {
      /** Loads the list of talks and the open one, as soon as the gateway runs. */
      connect: async () => {
        const signal = open.current()
        void askForNews()
        // While the window was reloaded, nobody heard of a gateway that ended.
        tellTalks({ is: 'cutOff', present: presentGateway(), at: Date.now() })
        goOnWaiting()
        if (get().record === 'missing') set({ record: 'waiting' })
        // The first list may open another talk. A gateway that hangs doesn't keep the open one waiting for ever.
        await Promise.race([loadSessions(), pause(LOADING_SHOWN_MS)])
        if (!signal.aborted) await loadHistory(get().record === 'there')
      },
      loadSessions,
      switchSession: (key: string) => tellTalks({ is: 'opened', key }),
      /** Opens a new talk with the present agent, unless the open one is new itself. */
      newSession: () => tellTalks({ is: 'newAsked', now: Date.now() }),
      /** Changes the message that the user is writing, in the open talk if no other is named. */
      write: (changes: Partial<Draft>, key = get().currentSessionKey) =>
        tellTalks({ is: 'written', key, changes }),
      /** Adds a suggestion to that message. */
      addPrompt: (prompt: string) => tellTalks({ is: 'prompted', prompt }),
      changeFile: (id: string, changes: Partial<StagedAttachment>) =>
        tellTalks({ is: 'fileChanged', id, changes }),
      /** Rejects when the talk couldn't be deleted. */
      deleteSession: async (key: string) => {
        // The gateway doesn't know a talk in which nothing was ever sent, and needn't be asked: it may hang.
        if (!isNew(get(), key)) await deleteStoredTalk(key)
        const isOpen = get().currentSessionKey === key
        noteDeletion(key)
        tellTalks({ is: 'deleted', key })
        // Without any other talk, the main one stays open.
        if (isOpen && get().currentSessionKey === key) showTalk()
        listing.renew()
        void loadSessions()
      },
      forgetAgent: (agentId: string) => tellTalks({ is: 'agentDeleted', agentId }),
      loadHistory,
      /** Sends what is written in the open talk, to its agent or to another one's main talk. */
      sendMessage: async (targetAgentId?: string) => {
        const from = get().currentSessionKey
        const { text, attachments } = draftIn(get(), from)
        if (!text.trim() && attachments.length === 0) return
        // The question is shown at once, even if the messages before it are still being loaded.
        if (get().record === 'waiting') set({ record: 'missing' })
        const { agents } = useAgentsStore.getState()
        const sessionKey = targetAgentId ? mainSessionKeyForAgent(targetAgentId, agents) : from
        const isForTask = isCronSessionKey(sessionKey)
        const message: SentMessage = {
          id: crypto.randomUUID(),
          sessionKey,
          text,
          attachments,
          sentAt: Date.now(),
          state: isForTask ? 'waiting' : undefined,
        }
        rememberFiles(attachments.map(fileOf))
        // Another talk opens, and shows the question by itself.
        tellTalks({ is: 'sent', from, message })
        if (sessionKey === from) happen({ is: 'sent', message: questionOf(message) })
        if (isForTask) return await sendFromTask(message)
        unbegun.set(message.id, message)
        await send(message)
      },
      abortRun: async () => {
        const signal = open.current()
        const { currentSessionKey: key, sentMessages } = get()
        happen({ is: 'stopped' })
        const isUnsent = ({ sessionKey, state }: SentMessage) => sessionKey === key && state === 'waiting'
        giveAllBack(sentMessages.filter(isUnsent), '')
        try {
          await askToStop(key)
        } catch (error) {
          // An answer ends with the gateway, too.
          if (!signal.aborted && !isCutOff(error)) happen({ is: 'failed', error: formatChatError(error) })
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

/** That an answer is awaited tells nothing of what was said before. */
const saysSomething = ({ messages, streamingMessage }: Conversation) =>
  messages.length > 0 || streamingMessage !== undefined

/** What the open talk shows. Nobody is welcomed to a talk that may have messages. */
export function selectView(
  state: ReturnType<typeof useChatStore.getState>,
): 'messages' | 'welcome' | 'waiting' | 'missing' {
  const { record, sending } = state
  if (record === 'there') return saysSomething(state) || sending ? 'messages' : 'welcome'
  return record === 'missing' && saysSomething(state) ? 'messages' : record
}

/** Undefined while the runtime hasn't stored the question yet. */
function firstQuestionIn(messages: readonly ChatMessage[]): string | undefined {
  const question = messages.find(isQuestion)
  if (!question) return ''
  return question.unstored ? undefined : shownText(question)
}

const fileOf = ({ stagedPath, preview, fileName, mimeType, fileSize }: Attachment): AttachedFile => ({
  fileName,
  mimeType,
  fileSize,
  preview: preview ?? undefined,
  filePath: stagedPath,
})

const questionOf = ({ id, text, attachments, sentAt }: SentMessage): ChatMessage => ({
  role: 'user',
  content: [{ type: 'text', text: text.trim() || '(file attached)' }],
  timestamp: sentAt,
  key: id,
  unstored: true,
  ...(attachments.length > 0 && { _attachedFiles: attachments.map(fileOf) }),
})

/** The agents that were there when the talks were last looked at. */
let agentIds = keptKeys.map(agentIdFromSessionKey)

/** A deleted agent's talks go with it. It may have been deleted before this file was loaded. */
function dropDeletedAgents({ agents }: Pick<AgentsSnapshot, 'agents'>): void {
  if (agents.length === 0) return
  const before = new Set(agentIds)
  agentIds = [MAIN_AGENT_ID, ...agents.map(({ id }) => id.toLowerCase())]
  for (const id of before) if (!agentIds.includes(id)) useChatStore.getState().forgetAgent(id)
}
dropDeletedAgents(useAgentsStore.getState())
useAgentsStore.subscribe(dropDeletedAgents)

/** The files of the messages that were being written before a reload of the window get their previews back. */
async function showKeptPreviews(): Promise<void> {
  const files = Object.values(kept.drafts ?? {}).flatMap(({ attachments }) => attachments)
  await loadMissingPreviews([{ _attachedFiles: files.map(fileOf) }])
  for (const file of files) {
    const { preview = null } = withKnownPreview(fileOf(file))
    useChatStore.getState().changeFile(file.id, { preview })
  }
}
showKeptPreviews().catch((error: unknown) => console.warn('[loadMissingPreviews] Failed:', error))

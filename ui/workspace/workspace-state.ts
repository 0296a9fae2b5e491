import type {
  DocumentKind,
  OutlineItem,
  ResponseMode,
  SessionScope,
  TemporaryReference,
  WorkspaceCitation,
  WorkspaceConversation,
} from '#contract/meeting-workspace'
import { create } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { ownRecords } from '../base/cloud/own-records'
import { useGoneMeetings } from '../meetings/gone-meetings'
import { outlineKey, type OutlineEdit } from './outline-edits'
import { foundRun, idle, viewOf, type Work } from './run-rules'
import { EMPTY_RUN_STATE, type RunState, type ShownMessage } from './run-state'
import { withoutReferences, withReferences } from './temporary-reference'

/** What the workspace shows. */
export interface WorkspaceState extends ReturnType<typeof viewOf> {
  /** The messages of `runState`. */
  messages: readonly ShownMessage[]
  runState: RunState
  currentConversationId: string | null
  conversations: WorkspaceConversation[]
  sessionScope: SessionScope
  responseMode: ResponseMode

  /** The question that is being typed. */
  draft: string
  /** The outlines that the user has changed in any conversation, by `outlineKey`. */
  outlineEdits: Readonly<Record<string, OutlineEdit>>
  /**
   * The outlines whose new template is on the way, by `outlineKey`. Until the cloud answers, nothing is made from them.
   * After a reload of the window no answer would come, so they aren't stored.
   */
  awaitedTemplates: readonly string[]
  /** The meetings and files that go with the next question. */
  temporaryReference: TemporaryReference
  /** How many files are being uploaded. The next question waits for them. */
  filesOnTheirWay: number
  /** The user has asked for a new conversation, and the cloud hasn't created it yet. The next question waits for it. */
  isBeginningAnew: boolean
  /** The panel in which meetings or files are picked, while one is open. */
  referencePanel: 'meetings' | 'files' | null

  /** The assistant's present work. The page reads the fields that `viewOf` makes of it. */
  work: Work

  /** The source that the drawer shows, and all sources of the same answer. */
  evidenceOpen: boolean
  activeCitation: WorkspaceCitation | null
  citations: WorkspaceCitation[]

  sidebarSection: 'history' | 'templates'
  /** The conversation is being opened for the first time. Later it stays in sight meanwhile: the user may be writing. */
  historyLoading: boolean
  /** Why the conversation can't be opened, and what to do about it. */
  historyError: string | null
  /** Where the next older page of messages begins. */
  messageCursor: string | null
  hasMoreMessages: boolean
  loadingOlderMessages: boolean
  /** Older messages couldn't be loaded. Only the user's scrolling tries it again. */
  olderMessagesFailed: boolean
}

/** An action rejects only if its comment says so: other failures are told in the conversation or by a toast. */
export interface WorkspaceActions {
  /** For "Retry": opens this window's conversation, and follows its run again. */
  bootstrapThread: () => Promise<void>
  newConversation: () => Promise<void>
  /** "keep": the conversation keeps its own scope. "refresh": it gets the present one. */
  loadConversation: (id: string, scope?: 'keep' | 'refresh') => Promise<void>
  removeConversation: (id: string) => Promise<void>
  refreshConversations: () => Promise<void>
  /** Answers how many messages came; 0 after a failure too. */
  loadOlderMessages: () => Promise<number>
  /** Resolves when the cloud has been told of the scope. */
  applySessionScope: (scope: SessionScope) => Promise<void>

  /** Does nothing while `selectBusy` or `questionWaits`: the caller keeps the text. */
  sendMessage: (text: string) => Promise<void>
  /** Puts the question behind an error back into the composer, for other meetings to be picked. */
  reviseQuestion: (messageId: string) => void
  /** Asks the question again to which an answer or a notice belongs, in the place of its answer. */
  regenerate: (messageId: string) => Promise<void>
  /** Starts the tasks of a plan. */
  confirmTasks: (messageId: string) => Promise<void>
  /** Changes an outline in this window. The cloud gets it when it is confirmed. */
  updateOutline: (messageId: string, outline: OutlineItem[]) => void
  applyTemplate: (messageId: string, kind: DocumentKind, templateCode: string) => void
  confirmReportOutline: (messageId: string, outline: OutlineItem[]) => void
  /** Without a theme the cloud chooses one. */
  confirmPptOutline: (messageId: string, outline: OutlineItem[], themeId?: string) => void
  /** Stops the work that is under way; if there is none, takes the card away. */
  cancelTaskCard: (messageId: string) => void
  stopGeneration: () => void
  /** Connects again to a run whose stream was interrupted. */
  resumeActiveTask: () => void
  /** Repeats the work behind an error or a result; without a message, the work that is under way or has failed. */
  retryActiveTask: (messageId?: string) => Promise<void>

  setDraft: (text: string) => void
  setReferencePanel: (panel: WorkspaceState['referencePanel']) => void
  setTemporaryReference: (change: Partial<TemporaryReference>) => void
  resetTemporaryReference: () => void
  /** Uploads files one after another for the next question. Rejects when one fails; the next ones aren't tried. */
  attachFiles: (files: readonly File[]) => Promise<void>
  /** Rejects when the cloud couldn't delete the file. */
  detachFile: (attachmentId: string) => Promise<void>

  openEvidence: (citation: WorkspaceCitation, citations?: WorkspaceCitation[]) => void
  closeEvidence: () => void
  setSidebarSection: (section: WorkspaceState['sidebarSection']) => void
  setResponseMode: (mode: ResponseMode) => void
}

export type WorkspaceStore = WorkspaceState & WorkspaceActions

/** Whether other work is under way, so that no question can be sent and nothing be confirmed. */
export const selectBusy = ({ composerSubmitting, activeTaskRunId }: WorkspaceState): boolean =>
  composerSubmitting || activeTaskRunId !== null

/** Whether the next question has to wait for its files, or for the new conversation in which it will stand. */
export const questionWaits = ({ filesOnTheirWay, isBeginningAnew }: WorkspaceState): boolean =>
  filesOnTheirWay > 0 || isBeginningAnew

/** Whether the new template of an outline is on the way, so that nothing can be made from the outline yet. */
export const awaitsTemplate = (
  { currentConversationId, awaitedTemplates }: WorkspaceState,
  outline: ShownMessage,
): boolean => awaitedTemplates.includes(outlineKey(currentConversationId, outline))

export const EMPTY_TEMPORARY_REFERENCE: TemporaryReference = {
  mode: 'none',
  meetingIds: [],
  meetingNames: [],
  attachmentIds: [],
  fileNames: [],
}

const DAY_MS = 86_400_000
const today = new Date()
const isoDate = (date: Date) => date.toISOString().slice(0, 10)

export const DEFAULT_SESSION_SCOPE: SessionScope = {
  label: '近 30 天',
  projectName: '',
  dateFrom: isoDate(new Date(new Date(today).setHours(0, 0, 0, 0) - 30 * DAY_MS)),
  dateTo: isoDate(today),
  meetingType: '全部会议类型',
  meetingIds: [],
  meetingCount: 0,
  durationHours: 0,
  participantCount: 0,
  restrictedCount: 0,
}

/** The fields that belong to a single conversation, beside its messages, as they are without one. */
export const NO_CONVERSATION = {
  currentConversationId: null,
  filesOnTheirWay: 0,
  isBeginningAnew: false,
  evidenceOpen: false,
  activeCitation: null,
  citations: [],
  historyLoading: false,
  historyError: null,
  messageCursor: null,
  hasMoreMessages: false,
  loadingOlderMessages: false,
  olderMessagesFailed: false,
} satisfies Partial<WorkspaceState>

export const initialState: WorkspaceState = {
  ...NO_CONVERSATION,
  historyLoading: true,
  messages: [],
  runState: EMPTY_RUN_STATE,
  conversations: [],
  sessionScope: DEFAULT_SESSION_SCOPE,
  responseMode: 'strict',
  draft: '',
  outlineEdits: {},
  awaitedTemplates: [],
  temporaryReference: EMPTY_TEMPORARY_REFERENCE,
  referencePanel: null,
  work: idle,
  ...viewOf(idle),
  sidebarSection: 'history',
}

/** The only fields that outlive a reload of the window and the end of a session. */
type Kept = Pick<
  WorkspaceState,
  'currentConversationId' | 'activeTaskRunId' | 'draft' | 'temporaryReference' | 'outlineEdits'
>

const kept = ({
  currentConversationId,
  activeTaskRunId,
  outlineEdits,
  messages,
  ...state
}: WorkspaceState) => {
  // Questions that the cloud hasn't taken will stand in the composer again, before what is being typed there, and with
  // their meetings and files.
  const unsent = messages.filter(({ role, local }) => role === 'user' && local === 'unsent')
  const draft = [...unsent.map(({ content }) => content), state.draft].filter(Boolean).join('\n')
  const temporaryReference = unsent
    .flatMap(question => question.temporaryReference ?? [])
    .reduceRight((picked, earlier) => withReferences(earlier, picked), state.temporaryReference)
  return { currentConversationId, activeTaskRunId, draft, temporaryReference, outlineEdits } satisfies Kept
}

function restored({
  activeTaskRunId = null,
  temporaryReference: picked = EMPTY_TEMPORARY_REFERENCE,
  ...fields
}: Partial<Kept>): WorkspaceState {
  const work = activeTaskRunId === null ? idle : foundRun(activeTaskRunId)
  const temporaryReference = withoutReferences(picked, { meetingIds: useGoneMeetings.getState().ids })
  return { ...initialState, ...fields, temporaryReference, work, ...viewOf(work) }
}

export const workspace = create<WorkspaceState & Partial<WorkspaceActions>>()(
  persist(() => initialState, {
    name: 'meeting-workspace-store-v2',
    storage: createJSONStorage<Kept>(() => ownRecords),
    partialize: kept,
    merge: (stored, state) => ({ ...state, ...restored((stored ?? {}) as Partial<Kept>) }),
  }),
)

/** The state in which the page would be after a reload of the window. */
export const afterReload = (): WorkspaceState => restored(kept(workspace.getState()))

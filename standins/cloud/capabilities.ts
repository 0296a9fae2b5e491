/*
 * Brings the cloud's subjects together: `freshState` builds the memory they work on, and
 * `capabilities` lists the handlers that read and change it. Handlers receive that memory as
 * `state` in their `Call`. `capability.ts` and `control.ts` import `CloudState` from here as a
 * type only, so that circle of imports is gone at run time.
 */
import { accounts, freshAccounts, type AccountState } from './accounts'
import type { Capability } from './capability'
import { devices, freshDevices, type DeviceState } from './devices'
import { freshMeetings, meetings, type MeetingState } from './meetings'
import { meetingDocuments } from './meetings-documents'
import { meetingJobs } from './meetings-jobs'
import { freshLive, liveMeetings, type LiveState } from './meetings-live'
import { freshPolicies, policies, type PolicyState } from './policies'
import { freshRecordings, recordings, type RecordingState } from './recordings'
import { freshUpdates, updates, type UpdateState } from './updates'
import { freshUsage, usage, type UsageState } from './usage'
import { conversations, freshWorkspace, type WorkspaceState } from './workspace/conversations'
import { workspaceDocuments } from './workspace/documents'
import { workspaceFiles } from './workspace/attachments'
import { outlines } from './workspace/outlines'
import { questions } from './workspace/questions'
import { workspaceRuns } from './workspace/runs'
import { workspaceTemplates } from './workspace/templates'
import { workspaceThemes } from './workspace/themes'

/** Everything the cloud remembers. */
export interface CloudState {
  accounts: AccountState
  devices: DeviceState
  live: LiveState
  /**
   * Steered from outside, too: the control `POST jobs` sets `jobMs` and `failingJobs` in it.
   */
  meetings: MeetingState
  policies: PolicyState
  recordings: RecordingState
  updates: UpdateState
  usage: UsageState
  workspace: WorkspaceState
}

/**
 * Calls every factory anew, so accounts, tokens and tickets of one state are unknown to the next.
 */
export const freshState = (): CloudState => ({
  accounts: freshAccounts(),
  devices: freshDevices(),
  live: freshLive(),
  meetings: freshMeetings(),
  policies: freshPolicies(),
  recordings: freshRecordings(),
  updates: freshUpdates(),
  usage: freshUsage(),
  workspace: freshWorkspace(),
})

/**
 * Doesn't match `CloudState` one to one: `meetingDocuments` and `questions`, for example, have no
 * part of their own there.
 */
export const capabilities: readonly Capability[] = [
  accounts,
  devices,
  meetings,
  meetingDocuments,
  meetingJobs,
  liveMeetings,
  policies,
  recordings,
  updates,
  usage,
  conversations,
  questions,
  outlines,
  workspaceDocuments,
  workspaceFiles,
  workspaceRuns,
  workspaceTemplates,
  workspaceThemes,
]

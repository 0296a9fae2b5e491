import { WORKSPACE_SERVICE } from '#contract/build-settings'
import { cloudWorkspace, type WorkspaceService } from './cloud-workspace'
import { demoWorkspace } from './demonstration/demo-workspace'

export { isMissingConversationError } from './cloud-workspace'

/** Whoever answers the workspace's questions. */
export const meetingWorkspaceApi: WorkspaceService =
  WORKSPACE_SERVICE === 'false' ? demoWorkspace : cloudWorkspace

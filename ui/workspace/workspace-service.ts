import { WORKSPACE_SERVICE } from '#contract/build-settings'
import { cloudWorkspace, type WorkspaceService } from './cloud-workspace'
import { demoWorkspace } from './demonstration/demo-workspace'

export { isMissingConversationError } from './cloud-workspace'

/** The cloud's workspace service, or the demonstration, as was chosen when the application was built. */
export const meetingWorkspaceApi: WorkspaceService =
  WORKSPACE_SERVICE === 'false' ? demoWorkspace : cloudWorkspace

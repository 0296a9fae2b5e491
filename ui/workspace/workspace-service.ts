export { cloudWorkspace as meetingWorkspaceApi, isMissingConversationError } from './cloud-workspace'

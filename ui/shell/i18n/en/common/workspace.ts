import { notices } from './workspace-notices'

/** The AI workspace. */
export const workspace = {
  notices,
  composer: {
    placeholder: 'Ask anything; optionally reference meetings or files',
    meetings: 'Meetings',
    files: 'Files',
    selectMeetings: 'Select meetings',
    meetingHint: 'Used only for this request and cleared after sending',
    closePanel: 'Close references panel',
    loadingMeetings: 'Loading meetings…',
    noMeetings: 'No meetings',
    clearMeetings: 'Clear selected meetings',
    done: 'Done',
    uploadText: 'Add text files',
    fileHint: 'Supports TXT, Markdown, CSV, JSON, PDF, DOCX, PPTX, XLSX, and more up to 20 MiB each',
    dropOrChoose: 'Drop files here or click to browse',
    uploading: 'Uploading',
    removeFile: 'Remove file {{name}}',
    unsupportedFile: 'This file format is not supported',
    uploadFailed: 'File upload failed',
    tooManyFiles: 'You can upload up to 10 files per request',
    deleteFailed: 'File deletion failed. Please try again.',
    dropFilesHere: 'Release to add files to this request',
    reconnect: 'Reconnect task',
    stopGenerating: 'Stop generating',
    send: 'Send',
    voiceInput: 'Voice input',
    voicePlaceholder: 'Voice input is coming soon',
    permissionNotice: 'Content is generated only from meetings and files you have permission to access',
    reference: 'References',
    createPpt: 'Create presentation',
  },
  themes: {
    previous: 'Previous page',
    next: 'Next page',
  },
  references: {
    meetings: 'Meetings',
    files: 'Files',
  },
  conversation: {
    copy: 'Copy',
    regenerate: 'Regenerate',
  },
  evidence: {
    close: 'Close source drawer',
  },
  welcome: {
    title: "Hi, I'm your AI Hub assistant",
  },
  subtitle: 'General AI assistance with optional meeting and file references per question',
  scope: {
    manage: 'Manage scope',
  },
  actions: {
    clear: 'Clear',
  },
}

interface FileFilter {
  name: string
  extensions: string[]
}

export interface OpenDialogRequest {
  title?: string
  defaultPath?: string
  buttonLabel?: string
  filters?: FileFilter[]
  properties?: ('openFile' | 'openDirectory' | 'multiSelections' | 'showHiddenFiles' | 'createDirectory')[]
}

export interface SaveDialogRequest {
  title?: string
  defaultPath?: string
  buttonLabel?: string
  filters?: FileFilter[]
}

export interface MessageDialogRequest {
  message: string
  type?: 'none' | 'info' | 'error' | 'question' | 'warning'
  title?: string
  detail?: string
  buttons?: string[]
  defaultId?: number
  cancelId?: number
  checkboxLabel?: string
}

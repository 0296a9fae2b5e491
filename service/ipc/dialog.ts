import { dialog } from 'electron'
import { handle } from '../core/request-channel'

export function registerDialogHandlers(): void {
  handle('dialog:open', options => dialog.showOpenDialog(options))
  handle('dialog:save', options => dialog.showSaveDialog(options))
  handle('dialog:message', options => dialog.showMessageBox(options))
}

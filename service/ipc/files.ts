import { handle } from '../core/request-channel'
import { downloadRemoteToSaveAs, saveImage, saveToDownloads } from '../files/save-as'
import { getThumbnails, stageBuffer, stageFiles } from '../files/staged-files'

export function registerFileHandlers(): void {
  handle('file:stage', stageFiles)
  handle('file:stageBuffer', stageBuffer)
  handle('file:saveToDownloads', saveToDownloads)
  handle('file:downloadRemoteToSaveAs', downloadRemoteToSaveAs)
  handle('media:saveImage', saveImage)
  handle('media:getThumbnails', getThumbnails)
}

/*
 * Runs a script in the page of the focused window, or else of the first one, and gets handles to
 * the chosen files, then asks the debugging protocol for each path. Without a window, or after a
 * cancel, the list is empty.
 */
import { BrowserWindow } from './browser-window'

interface Remote {
  objectId: string
}

/** Lets a person choose files in the browser's own dialog, and returns their paths. The dialog needs a field in a page. */
export async function chooseFiles(several: boolean): Promise<string[]> {
  const page = (BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows()[0])?.webContents
  if (!page) return []
  const expression = `new Promise(resolve => {
    const field = Object.assign(document.createElement('input'), { type: 'file', hidden: true, multiple: ${several} })
    field.onchange = field.oncancel = () => {
      field.remove()
      resolve([...field.files])
    }
    document.body.append(field)
    field.click()
  })`
  // The field's dialog opens only on a user's gesture, and the answer comes only once that dialog
  // is closed.
  const evaluation = { expression, userGesture: true, awaitPromise: true }
  const { result: files } = await page.command<{ result: Remote }>('Runtime.evaluate', evaluation)
  const { result: entries } = await page.command<{ result: { value?: Partial<Remote> }[] }>(
    'Runtime.getProperties',
    { objectId: files.objectId, ownProperties: true },
  )
  // The array's `length` is listed too, but as a number it has no `objectId`: two files leave two
  // objects.
  const objects = entries.flatMap(({ value }) => value?.objectId ?? [])
  const found = objects.map(objectId => page.command<{ path: string }>('DOM.getFileInfo', { objectId }))
  return (await Promise.all(found)).map(({ path }) => path)
}

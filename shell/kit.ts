import { BrowserWindow } from './browser-window'
import { kitStandin } from './kit-standin'

/** Changes fields of the meeting kit's stand-in without telling the pages. Returns all its fields. */
export function changeKit(changes: object): { attached: boolean } {
  const standin = kitStandin()
  if (!standin) throw new Error('The application runs without a stand-in of the meeting kit')
  return standin.changeKit(changes)
}

/** The kit is a camera too: pages notice that it comes or goes by the browser's event for changed cameras. */
async function plug(attached: boolean, changes: object): Promise<{ attached: boolean }> {
  const kit = changeKit({ ...changes, attached })
  await Promise.all(
    BrowserWindow.getAllWindows().map(({ webContents }) =>
      webContents.executeJavaScript("navigator.mediaDevices?.dispatchEvent(new Event('devicechange'))"),
    ),
  )
  return kit
}

export const plugKit = (changes: object = {}) => plug(true, changes)
export const unplugKit = () => plug(false, {})

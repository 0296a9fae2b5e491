import { useEffect } from 'react'
import { toast } from '../../base/chrome/toast'
import { getTranslator } from '../../base/i18n/i18n'

/** The start may just have put the runtime's command-line tool on the user's path. */
export function CliInstalledNotice() {
  useEffect(
    () =>
      window.bridge.ipc.on('openclaw:cli-installed', path =>
        toast.success(getTranslator('settings')('developer.cliInstalled', { path })),
      ),
    [],
  )
  return null
}

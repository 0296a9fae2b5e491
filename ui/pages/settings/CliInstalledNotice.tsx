import { useEffect } from 'react'
import { toast } from '../../base/chrome/toast'
import { getTranslator } from '../../base/i18n/i18n'

/** Tells the user that the application's start has installed the agent runtime's command-line tool. */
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

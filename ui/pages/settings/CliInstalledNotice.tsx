import { useEffect } from 'react'
import { toast } from 'sonner'

/** The start may just have put the runtime's command-line tool on the user's path. */
export function CliInstalledNotice() {
  useEffect(
    () =>
      window.bridge.ipc.on('openclaw:cli-installed', path =>
        toast.success(`openclaw CLI installed at ${path}`),
      ),
    [],
  )
  return null
}

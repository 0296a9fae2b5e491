import type { TokenUsageEntry } from '#contract/token-usage'
import { useEffect, useMemo, useState } from 'react'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { loadTokenUsageHistory } from './load-token-usage'
import { isSyntheticUsageEntry } from './usage-groups'

/** The agents' calls of models. `entries` is undefined until they are loaded, and stays while they are loaded again. */
export function useTokenUsage() {
  const { pid, connectedAt } = useGatewayStore(({ status }) => status)
  const [all, setAll] = useState<readonly TokenUsageEntry[]>()
  const [tries, setTries] = useState(1)
  const [failedRun, setFailedRun] = useState<string>()
  const restartMarker = `${pid ?? 'na'}:${connectedAt ?? 'na'}`
  const run = `${restartMarker} ${tries}`

  useEffect(() => {
    const wanted = new AbortController()
    loadTokenUsageHistory(restartMarker, setAll, wanted.signal).catch(
      () => !wanted.signal.aborted && setFailedRun(run),
    )
    return () => wanted.abort()
  }, [restartMarker, run])

  const entries = useMemo(() => all?.filter(entry => !isSyntheticUsageEntry(entry)), [all])
  return {
    entries,
    failed: failedRun === run,
    retry: () => setTries(tries + 1),
  }
}

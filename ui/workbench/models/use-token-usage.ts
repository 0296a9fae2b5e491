import type { TokenUsageEntry } from '#contract/token-usage'
import { useEffect, useMemo, useState } from 'react'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { loadTokenUsageHistory } from './load-token-usage'
import { isSyntheticUsageEntry } from './usage-groups'

/** The agents' calls of models. `entries` stay while they are loaded again. */
export function useTokenUsage() {
  const { pid, connectedAt } = useGatewayStore(({ status }) => status)
  const [all, setAll] = useState<readonly TokenUsageEntry[]>([])
  const [tries, setTries] = useState(1)
  const [last, setLast] = useState<{ run: string; failed: boolean }>()
  const restartMarker = `${pid ?? 'na'}:${connectedAt ?? 'na'}`
  const run = `${restartMarker} ${tries}`

  useEffect(() => {
    const wanted = new AbortController()
    loadTokenUsageHistory(restartMarker, setAll, wanted.signal).then(
      () => setLast({ run, failed: false }),
      () => !wanted.signal.aborted && setLast({ run, failed: true }),
    )
    return () => wanted.abort()
  }, [restartMarker, run])

  const entries = useMemo(() => all.filter(entry => !isSyntheticUsageEntry(entry)), [all])
  return {
    entries,
    loading: last?.run !== run,
    failed: last?.run === run && last.failed,
    retry: () => setTries(tries + 1),
  }
}

import { getRecentTokenUsageHistory } from '../token-usage/token-usage-history'
import { argumentOf, registerOperations, type Doors } from './operations'

export function registerUsageHandlers({ actions }: Doors): void {
  registerOperations(actions, {
    'usage:recentTokenHistory': {
      run: limit => getRecentTokenUsageHistory({ limit }),
      readArguments: payload => [argumentOf(payload, 'limit')],
    },
  })
}

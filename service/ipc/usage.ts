import { getRecentTokenUsageHistory } from '../token-usage/token-usage-history'
import { argumentOf, registerOperations, type Doors } from './operations'

export function registerUsageHandlers({ gatewayManager, actions }: Doors): void {
  registerOperations(actions, {
    'usage:recentTokenHistory': {
      run: limit => getRecentTokenUsageHistory({ limit, gateway: gatewayManager }),
      readArguments: payload => [argumentOf(payload, 'limit')],
    },
  })
}

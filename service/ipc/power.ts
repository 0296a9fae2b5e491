import { setKeepAwake } from '../desktop/keep-awake'
import { argumentOf, type Doors } from './operations'

export function registerPowerActions({ actions }: Doors): void {
  actions.set('power:setKeepAwake', payload => setKeepAwake(Boolean(argumentOf(payload, 'enabled'))))
}

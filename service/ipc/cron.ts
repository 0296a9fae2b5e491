import type { CronJobInput } from '#contract/scheduled-tasks'
import { isJsonObject } from '../core/json-object'
import {
  createCronJob,
  deleteCronJob,
  listCronJobs,
  toggleCronJob,
  triggerCronJob,
  updateCronJob,
} from '../scheduled-tasks/cron-jobs'
import { argumentOf, argumentsOf, isFilled, registerOperations, type Doors } from './operations'

export function registerCronHandlers({ gatewayManager, actions }: Doors): void {
  registerOperations(actions, {
    'cron:list': { run: () => listCronJobs(gatewayManager) },
    'cron:create': {
      run: input => createCronJob(gatewayManager, input),
      readArguments(payload) {
        const input = argumentOf(payload, 'input') ?? payload
        return isJsonObject(input) ? [input as CronJobInput] : undefined
      },
    },
    'cron:update': {
      run: (id, input) => updateCronJob(gatewayManager, id, input),
      readArguments(payload) {
        const [id, input] = argumentsOf(payload, 'id', 'input')
        return isFilled(id) && isJsonObject(input) ? [id, input as CronJobInput] : undefined
      },
    },
    'cron:delete': { run: id => deleteCronJob(gatewayManager, id), readArguments: readId },
    'cron:toggle': {
      run: (id, enabled) => toggleCronJob(gatewayManager, id, enabled),
      readArguments(payload) {
        const [id, enabled] = argumentsOf(payload, 'id', 'enabled')
        return isFilled(id) && typeof enabled === 'boolean' ? [id, enabled] : undefined
      },
    },
    'cron:trigger': { run: id => triggerCronJob(gatewayManager, id), readArguments: readId },
  })
}

function readId(payload: unknown): [string] | undefined {
  const id = argumentOf(payload, 'id')
  return isFilled(id) ? [id] : undefined
}

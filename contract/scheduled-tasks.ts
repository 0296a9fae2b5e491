/** Where the result of a scheduled task is sent. Unknown fields are left out. */
export interface CronDelivery {
  /** "none": the result stays in the application. "announce": it is sent on a messaging channel. */
  mode: string
  channel?: string
  /** The recipient on the messaging channel. */
  to?: string
  /** The account of the messaging channel that sends the result. */
  accountId?: string
}

/** A task that an agent does by itself at given times. */
export interface CronJobView {
  id: string
  name: string
  /** The text that the agent gets when the task runs. */
  message: string
  /** The schedule as the agent runtime stores it. `describeCronSchedule` turns it into words. */
  schedule: unknown
  delivery: CronDelivery
  target?: { channelType: string; channelId: string; channelName: string; recipient?: string }
  enabled: boolean
  /** An ISO time in UTC, like all times of this record. */
  createdAt: string
  updatedAt: string
  lastRun?: { time: string; success: boolean; error?: string; duration?: number }
  nextRun?: string
}

/** A recipient that is suggested for the results of tasks. */
export interface DeliveryTargetOption {
  /** The recipient as a `CronDelivery` names it. */
  value: string
  /** The recipient with the name of the task that writes to it already, if there is one. */
  label: string
}

/** A new scheduled task, or the changed fields of an existing one. */
export interface CronJobInput {
  name?: string
  message?: string
  /** A cron expression of five fields. A changed task may name the runtime's whole record of its schedule. */
  schedule?: string | object
  enabled?: boolean
  delivery?: CronDelivery
}

/** A message that tells of a scheduled task and its runs, where the agent runtime has kept no transcript. */
export interface CronHistoryMessage {
  id: string
  role: 'system' | 'assistant'
  content: string
  /** Milliseconds since the epoch. */
  timestamp: number
  isError?: true
}

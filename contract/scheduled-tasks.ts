/** Where the result of a scheduled task goes. What isn't known is left out. */
export interface CronDelivery {
  /** "none": it stays in the application. "announce": a messaging channel sends it. */
  mode: string
  channel?: string
  /** The recipient on that channel. */
  to?: string
  /** The channel's account that sends. */
  accountId?: string
}

/** What the agent does by itself at given times. */
export interface CronJobView {
  id: string
  name: string
  /** What the agent is told. */
  message: string
  /** As the runtime has it: `describeCronSchedule` reads it. */
  schedule: unknown
  delivery: CronDelivery
  target?: { channelType: string; channelId: string; channelName: string; recipient?: string }
  enabled: boolean
  /** Times are ISO texts in UTC. */
  createdAt: string
  updatedAt: string
  lastRun?: { time: string; success: boolean; error?: string; duration?: number }
  nextRun?: string
}

/** A new scheduled task, or what changes of one. */
export interface CronJobInput {
  name?: string
  message?: string
  /** A cron expression of five fields. */
  schedule?: string
  enabled?: boolean
  delivery?: CronDelivery
}

/** A message in the place of a talk that the runtime has kept no transcript of. */
export interface CronHistoryMessage {
  id: string
  role: 'system' | 'assistant'
  content: string
  /** Milliseconds since the epoch. */
  timestamp: number
  isError?: true
}

/** Scheduled tasks. */
export const cron = {
  dialog: {
    deliveryChannel: 'Channel',
    schedule: 'Schedule',
    deliveryTitle: 'Delivery Settings',
    deliveryTarget: 'Recipient / Target',
    deliveryModeNone: 'In Pendrix only',
  },
  stats: {
    paused: 'Paused',
  },
  title: 'Scheduled Tasks',
  newTask: 'New Task',
  card: {
    runNow: 'Run Now',
  },
}

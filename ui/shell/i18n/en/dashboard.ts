/** The models page. */
export const dashboard = {
  models: {
    title: 'Models',
    subtitle: 'Manage AI providers and monitor token usage',
  },
  recentTokenHistory: {
    title: 'Recent Token Usage',
    loading: 'Loading token usage history…',
    empty: 'No token usage history',
    emptyForWindow: 'No token usage history in this time range',
  },
  quickActions: {
    createCron: 'Create Scheduled Task',
  },
}

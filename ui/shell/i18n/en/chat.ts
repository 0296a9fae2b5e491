/** The chat page and its history. */
export const chat = {
  historyBuckets: {
    today: 'Today',
    yesterday: 'Yesterday',
    withinWeek: 'Past week',
    withinTwoWeeks: 'Past 2 weeks',
    withinMonth: 'Past month',
    older: 'Older than 1 month',
  },
  welcome: {
    brainstorming: 'Multi-Agent Parallelism',
    title: 'AI Assistant Chat',
  },
  toolbar: {
    showThinking: 'Show thinking',
  },
  gatewayNotRunning: 'Gateway not running',
}

/** The chat page and its history. */
export const chat = {
  gatewayNotRunning: 'Gateway not running',
  gatewayRequired: 'Start the gateway to talk to your agents.',
  welcome: {
    title: 'AI Assistant Chat',
    subtitle: 'What can I do for you?',
    askQuestions: 'Handle Tasks',
    brainstorming: 'Multi-Agent Parallelism',
  },
  thinking: 'Thinking',
  processingTools: 'Processing tool results…',
  restNotShown: 'The rest isn’t shown. “Copy” gives you all of it.',
  file: 'File',
  openFile: 'Open file',
  errors: {
    noResponse:
      'No response received from the model. The provider may be unavailable or the API key may have insufficient quota. Please check your provider settings.',
    unknown: 'An error occurred',
    notSent: 'Failed to send message',
    givenBack: 'Your message “{{words}}” wasn’t sent. It is in its chat’s text field again.',
  },
  toolbar: {
    currentAgent: 'Current agent {{agent}}',
    refresh: 'Refresh chat',
    showThinking: 'Show thinking',
    hideThinking: 'Hide thinking',
  },
  composer: {
    gatewayStates: {
      stopped: 'stopped',
      starting: 'starting',
      reconnecting: 'reconnecting',
      error: 'error',
    },
    attachFiles: 'Attach Files',
    pickAgent: 'Choose Agent',
    agentPickerTitle: 'Route the next message to another agent',
    targetChip: '@{{agent}}',
    clearTarget: 'Clear target agent',
    send: 'Send',
    stop: 'Stop',
    retryFailedAttachments: 'Retry failed attachments',
    gatewayDisconnectedPlaceholder: 'Gateway not connected…',
    gatewayStatus: 'Gateway {{state}} | Port: {{port}} {{pid}}',
    gatewayConnected: 'Connected',
  },
  historyBuckets: {
    today: 'Today',
    yesterday: 'Yesterday',
    withinWeek: 'Past week',
    withinTwoWeeks: 'Past 2 weeks',
    withinMonth: 'Past month',
    older: 'Older than 1 month',
  },
  taskPanel: {
    emptyBody: 'Once a run begins, Pendrix shows its thinking, its tools and its states here.',
    status: {
      running_one: '{{count}} active step',
      running_other: '{{count}} active steps',
    },
  },
}

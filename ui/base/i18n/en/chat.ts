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
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 Your partner at work',
    mail: {
      title: 'Mail Assistant',
      description: 'Connect your mailbox, then write, read, search and tidy up your emails',
    },
    content: {
      title: 'Writing',
      description: 'Write for any platform: titles, articles, scripts, whatever you like',
      query: `You are an experienced content planner and copywriter. Work on a text together with me, and don't start writing right away.

First find out what is still missing:
- Topic: which subject, product, event or opinion it is about
- Platform: where it will be published, such as a social network, a blog, a short video or a script
- Readers: who it is for, and what matters most to them
- Goal: recommend, sell, gain followers, be seen, give the brand a voice, or announce an event
- Style: professional, relaxed, sharp, warm, or any other tone that you sense
- Material: selling points, keywords, examples, words to avoid, and what has to be said about the brand

Ask in several rounds of two or three questions each. Keep the questions concrete and easy to answer, and offer a few ideas to choose from. If I give you only a short topic, suggest some directions first instead of just asking more questions.

Second, when you know enough, sum up the task in a few sentences and ask me whether you may begin.

Third, write only after I have agreed. Unless I say otherwise, give me:
1. Three to five titles in different styles
2. An opening that draws readers in
3. The complete text
4. Where it fits, a call to action, a memorable line, a summary, and a question for the comments
5. If the text suits several platforms, suggestions for versions on the others

Any style is fine. Guide me as in a chat among friends, and don't have me fill in forms.`,
    },
  },
  thinking: 'Thinking',
  processingTools: 'Processing tool results…',
  showInFolder: 'Show in folder',
  closePicture: 'Close',
  restNotShown: 'The rest isn’t shown. “Copy” gives you all of it.',
  file: 'File',
  openFile: 'Open file',
  errors: {
    requestFailed: 'The request failed. Try again later.',
    noResponse:
      'No response received from the model. The provider may be unavailable or the API key may have insufficient quota. Please check your provider settings.',
    unknown: 'An error occurred',
    notSent: 'Failed to send message',
    givenBack: 'Your message “{{words}}” wasn’t sent. It’s back in that chat’s text field.',
    notDeleted: 'Failed to delete the chat: {{reason}}',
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
    emptyBody: 'Once a run begins, Kelvane shows its thinking, its tools and its states here.',
    status: {
      running_one: '{{count}} active step',
      running_other: '{{count}} active steps',
    },
  },
}

/** The suggestions that an empty talk shows. Their texts stand in the dictionary, below `chat:quickActions`. */
export const QUICK_ACTIONS = [
  { key: 'mail', icon: '✉️', path: '/mail-assistant' },
  // Puts a prompt into the composer, where the user can change it.
  { key: 'content', icon: '✍️', path: undefined },
] as const

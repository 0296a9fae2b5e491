/** Only some builds have the chat; the others lead to the beginning. */
export const CHAT_PATH = __SETTINGS__.KELVANE_WORKBENCH === 'true' ? '/chat' : '/'

/** Opens a new talk, so that what the user brings along doesn't go into the one before. */
export async function beginNewTalk(): Promise<void> {
  if (__SETTINGS__.KELVANE_WORKBENCH !== 'true') return
  const { useChatStore } = await import('./chat-store')
  useChatStore.getState().newSession()
}

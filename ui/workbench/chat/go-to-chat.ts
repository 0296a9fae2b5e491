/** The path of the chat, or of the first page in builds without a chat. */
export const CHAT_PATH = __SETTINGS__.KELVANE_WORKBENCH === 'true' ? '/chat' : '/'

/** Opens a new talk, so that a prompt from another page doesn't go into the talk that was open. */
export async function beginNewTalk(): Promise<void> {
  if (__SETTINGS__.KELVANE_WORKBENCH !== 'true') return
  const { useChatStore } = await import('./chat-store')
  useChatStore.getState().newSession()
}

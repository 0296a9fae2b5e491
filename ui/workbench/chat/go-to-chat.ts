/** The path of the chat, or of the first page in builds without a chat. */
export const CHAT_PATH = __SETTINGS__.KELVANE_WORKBENCH === 'true' ? '/chat' : '/'

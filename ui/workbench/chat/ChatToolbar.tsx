/*
 * Draws the chat's controls: a heading for screen readers only, the agent's name once it is known,
 * a reload and a switch for the agent's thinking. Each shown value has a selector of its own, so a
 * change elsewhere in the chat store doesn't draw the row again.
 */
import { Brain, RefreshCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { ExpandColumnButton } from '../../base/chrome/ColumnButtons'
import { IconButton } from '../../base/components/Button'
import { useAgentsStore } from '../agents/agents-store'
import { useAgentName } from '../agents/use-agent-name'
import { useChatStore } from './chat-store'

export function ChatToolbar() {
  const { t } = useTranslation('chat')
  const agentId = useChatStore(state => state.currentAgentId)
  const agent = useAgentName(agentId)
  const refreshing = useChatStore(state => state.refreshing)
  const showThinking = useChatStore(state => state.showThinking)
  // Read without subscribing: the actions are only called, not drawn.
  const { refresh, toggleThinking } = useChatStore.getState()
  // Starts both requests side by side. The button's busy sign follows the chat store's
  // `refreshing` alone, not the fetching of the agents.
  const reload = () => {
    void refresh()
    void useAgentsStore.getState().fetchAgents()
  }
  const currentAgent = t('toolbar.currentAgent', { agent })
  return (
    <div className="chat-tools">
      <h1 className="sr-only">{t('common:sidebar.chat')}</h1>
      <ExpandColumnButton label={t('common:sidebar.chatHistory')} />
      {agent && (
        <span className="badge" title={currentAgent}>
          {currentAgent}
        </span>
      )}
      <IconButton icon={RefreshCw} busy={refreshing} label={t('toolbar.refresh')} onClick={reload} />
      <IconButton
        icon={Brain}
        data-on={showThinking || undefined}
        label={t(showThinking ? 'toolbar.hideThinking' : 'toolbar.showThinking')}
        onClick={toggleThinking}
      />
    </div>
  )
}

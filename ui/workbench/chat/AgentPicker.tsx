import type { AgentSummary } from '#contract/agents'
import { Bot } from 'lucide-react'
import { DropdownMenu } from 'radix-ui'
import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Chip } from '../../base/components/Composer'
import { modelName } from '../agents/agent-channels'
import { useAgentsStore } from '../agents/agents-store'
import { useChatDraft } from './chat-draft'
import { useChatStore } from './chat-store'

/** All agents but the open talk's own. */
function useOtherAgents(): AgentSummary[] {
  const currentAgentId = useChatStore(state => state.currentAgentId)
  return useAgentsStore(state => state.agents).filter(({ id }) => id !== currentAgentId)
}

/** The agent that gets the next message in place of the open talk's own. */
export function useTargetAgent(): AgentSummary | undefined {
  const { targetAgentId } = useChatDraft()
  return useOtherAgents().find(({ id }) => id === targetAgentId)
}

/** The menu in which the user hands the next message to another agent. */
export function AgentPicker({ disabled, onPicked }: { disabled: boolean; onPicked: () => void }) {
  const { t } = useTranslation('chat')
  const { t: tAgents } = useTranslation('agents')
  const others = useOtherAgents()
  const target = useTargetAgent()
  const { write } = useChatStore.getState()
  const trigger = useRef<HTMLButtonElement>(null)
  const [inComposer, setInComposer] = useState({ top: 0, left: 0 })
  const placeMenu = () => {
    const { offsetTop: top = 0, offsetLeft: left = 0 } = trigger.current ?? {}
    setInComposer({ top, left })
  }
  if (others.length === 0) return null
  return (
    <DropdownMenu.Root modal={false} onOpenChange={placeMenu}>
      <DropdownMenu.Trigger asChild ref={trigger}>
        <Chip icon={Bot} active={target !== undefined} disabled={disabled}>
          {t('composer.pickAgent')}
        </Chip>
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          className="menu choice-menu"
          side="top"
          align="start"
          // The menu opens above the whole composer, so that the user's text stays in sight.
          sideOffset={inComposer.top + 8}
          alignOffset={-inComposer.left}
          collisionPadding={8}
          onCloseAutoFocus={event => {
            event.preventDefault()
            onPicked()
          }}
        >
          <DropdownMenu.Label className="menu-label">{t('composer.agentPickerTitle')}</DropdownMenu.Label>
          <DropdownMenu.RadioGroup
            value={target?.id}
            onValueChange={targetAgentId => write({ targetAgentId })}
          >
            {others.map(agent => (
              <DropdownMenu.RadioItem key={agent.id} value={agent.id} className="menu-item agent-option">
                <b>{agent.name}</b>
                <small>{modelName(agent, tAgents)}</small>
              </DropdownMenu.RadioItem>
            ))}
          </DropdownMenu.RadioGroup>
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  )
}

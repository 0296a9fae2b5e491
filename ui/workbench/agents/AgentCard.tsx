/*
 * Draws one agent as a list entry with its model and the channels it answers. It holds no state of
 * its own: opening and deleting are passed up through the callbacks. The default agent gets a
 * badge and no delete button.
 */
import type { AgentSummary } from '#contract/agents'
import { Bot, Check, Settings, Trash2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { IconButton } from '../../base/components/Button'
import { Entry } from '../../base/components/Entry'
import { inheritedSuffix, modelName, type AgentChannel } from './agent-channels'

export function AgentCard({
  agent,
  channels,
  onOpen,
  onDelete,
}: {
  agent: AgentSummary
  /** Undefined until they are loaded. */
  channels: readonly AgentChannel[] | undefined
  onOpen: () => void
  onDelete: () => void
}) {
  const { t } = useTranslation('agents')
  const { name, isDefault, inheritedModel } = agent
  // Undefined while the channels aren't known, '' when the agent has none. The channels line turns
  // '' into the word for none but leaves undefined blank, so that it doesn't claim "none" too
  // early.
  const names = channels?.map(({ channelName, label }) => `${channelName} · ${label}`).join(', ')
  return (
    <Entry
      sign={<Bot className="icon icon-20" />}
      title={name}
      main={isDefault}
      mark={isDefault && <Badge icon={Check}>{t('defaultBadge')}</Badge>}
      tools={
        <>
          {!isDefault && <IconButton icon={Trash2} danger label={t('deleteAgent')} onClick={onDelete} />}
          <IconButton
            icon={Settings}
            label={t('settings')}
            className={isDefault ? 'agent-settings' : undefined}
            onClick={onOpen}
          />
        </>
      }
    >
      <p className="entry-line line-clamp-2">
        {t('modelLine', { model: modelName(agent, t), suffix: inheritedSuffix(inheritedModel, t) })}
      </p>
      <p className="entry-line line-clamp-2">
        {t('channelsLine', { channels: names === '' ? t('none') : (names ?? '') })}
      </p>
    </Entry>
  )
}

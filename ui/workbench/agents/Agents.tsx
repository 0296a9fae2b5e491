/*
 * Lists the runtime's agents and joins them with the channel accounts, which come from a separate
 * hook with its own loading flag and error. Mounting the page loads the agents, and the refresh
 * button loads both. The dialogs hang on three states: a flag for adding, an id for the settings
 * and a whole agent for deleting. Changes go through the agents store, whose new list redraws the
 * cards and the opened settings.
 */
import type { AgentSummary } from '#contract/agents'
import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { EntryList } from '../../base/components/Entry'
import { Column, PageHead } from '../../base/components/Page'
import { LoadingSpinner } from '../../base/components/Waiting'
import { tellOutcome } from '../../base/tell-outcome'
import { useChannels } from '../channels/use-channels'
import { DeleteQuestion } from '../DeleteQuestion'
import { PageAlerts } from '../PageAlerts'
import { RefreshButton } from '../RefreshButton'
import { RuntimeSheet } from '../RuntimeSheet'
import { AddAgentDialog } from './AddAgentDialog'
import { agentChannels } from './agent-channels'
import { AgentCard } from './AgentCard'
import { AgentSettingsDialog } from './AgentSettingsDialog'
import { useAgentsStore } from './agents-store'
import './agents.css'

/** The runtime's agents, and which messaging channels each of them answers. */
export function Agents() {
  const { t } = useTranslation('agents')
  const { agents, loading, error, fetchAgents, deleteAgent } = useAgentsStore()
  const { channels, loading: channelsLoading, error: channelsError, fetchChannels } = useChannels()
  const [adding, setAdding] = useState(false)
  // Just the id is kept, so that the settings dialog gets its agent from the present list and
  // shows a new name after a rename. If the id is no longer listed, the dialog disappears.
  const [openedId, setOpenedId] = useState<string>()
  // Holds the agent itself, so the question can still name it if a refresh drops it from the list.
  const [deleting, setDeleting] = useState<AgentSummary>()
  const opened = agents.find(({ id }) => id === openedId)
  // `void` drops the promise, because an effect may return nothing but a cleanup function.
  useEffect(() => void fetchAgents(), [fetchAgents])

  // A hanging gateway keeps the channels back for seconds, during which nobody may say that an agent has none.
  const areChannelsKnown = channels.length > 0 || !(channelsLoading || channelsError)
  // Undefined means "not known yet", an empty list means "none". With no channels and a load under
  // way the result is undefined; once that load ends without an error, it is []. Channels that are
  // already there count as known even during a reload or after an error.
  const channelsOf = ({ id }: AgentSummary) => (areChannelsKnown ? agentChannels(id, channels, t) : undefined)

  // The question closes only after a successful deletion. If it fails, the question stays, so that
  // the user can try again or cancel.
  const remove = async ({ id }: AgentSummary) => {
    const failed = (reason: string) => t('toast.agentDeleteFailed', { error: reason })
    if (await tellOutcome(deleteAgent(id), t('toast.agentDeleted'), failed)) setDeleting(undefined)
  }
  return (
    <RuntimeSheet>
      <PageHead wide title={t('title')} subtitle={t('subtitle')}>
        <RefreshButton label={t('refresh')} onRefresh={() => Promise.all([fetchAgents(), fetchChannels()])} />
        <Button icon={Plus} onClick={() => setAdding(true)}>
          {t('addAgent')}
        </Button>
      </PageHead>
      <PageAlerts gatewayWarning={t('gatewayWarning')} error={error ?? channelsError} />
      <div className="scroll">
        {loading ? (
          <LoadingSpinner size="lg" />
        ) : (
          <Column wide className="page-list">
            <EntryList>
              {agents.map(agent => (
                <AgentCard
                  key={agent.id}
                  agent={agent}
                  channels={channelsOf(agent)}
                  onOpen={() => setOpenedId(agent.id)}
                  onDelete={() => setDeleting(agent)}
                />
              ))}
            </EntryList>
          </Column>
        )}
      </div>

      {adding && <AddAgentDialog onClose={() => setAdding(false)} />}
      {opened && (
        <AgentSettingsDialog
          agent={opened}
          channels={channelsOf(opened)}
          onClose={() => setOpenedId(undefined)}
        />
      )}
      {deleting && (
        <DeleteQuestion
          title={t('deleteDialog.title')}
          message={t('deleteDialog.message', { name: deleting.name })}
          onConfirm={() => remove(deleting)}
          onCancel={() => setDeleting(undefined)}
        />
      )}
    </RuntimeSheet>
  )
}

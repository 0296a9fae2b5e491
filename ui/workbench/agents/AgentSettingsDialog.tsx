/*
 * Shows an agent's id, model and channel accounts in a form whose only input is the name. Saving
 * goes through the store's updateAgent, and the new list then reaches the dialog as a changed
 * `agent`. The channels part shows nothing while they are unknown, then either the accounts or a
 * sentence. That sentence is chosen by agent.channelTypes, so an agent with channel types but no
 * listed account isn't said to have no channels.
 */
import type { AgentSummary } from '#contract/agents'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { FormRow } from '../../base/components/FormRow'
import { Field, Input } from '../../base/components/Input'
import { useBusy } from '../../base/components/use-busy'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { errorWords } from '../../base/host/error-words'
import { tellOutcome } from '../../base/tell-outcome'
import { ChannelIcon } from '../channels/ChannelIcon'
import { inheritedSuffix, modelName, type AgentChannel } from './agent-channels'
import { useAgentsStore } from './agents-store'

/** Shows an agent's settings, of which the user can change the name. */
export function AgentSettingsDialog({
  agent,
  channels,
  onClose,
}: {
  agent: AgentSummary
  /** Undefined until they are loaded. */
  channels: readonly AgentChannel[] | undefined
  onClose: () => void
}) {
  const { t } = useTranslation('agents')
  const { t: tCommon } = useTranslation()
  // Starts from the stored name and isn't reset when `agent` changes, so a reload of the list
  // doesn't overwrite what the user is typing. The dialog must be mounted anew to start from
  // another agent's name.
  const [name, setName] = useState(agent.name)
  const [saving, save] = useBusy()
  const newName = name.trim()
  // An empty name counts as unchanged and so can't be saved. For an agent called "Ann", the inputs
  // "Ann " and "  " both give true, and "Anna" gives false. onSubmit checks this as well, because
  // it doesn't rely on the button's state.
  const isUnchanged = !newName || newName === agent.name

  // Doesn't close the dialog in either case. After a failure the typed name is still in the field
  // for another try.
  const submit = () =>
    tellOutcome(useAgentsStore.getState().updateAgent(agent.id, newName), t('toast.agentUpdated'), error =>
      t('toast.agentUpdateFailed', { error }),
    )
  return (
    <FormDialog
      keepOpen
      title={t('settingsDialog.title', { name: agent.name })}
      description={t('settingsDialog.description')}
      onSubmit={() => !isUnchanged && void save(submit)}
      onClose={onClose}
    >
      <Field inMargin label={t('settingsDialog.nameLabel')}>
        <div className="field-line">
          <Input value={name} readOnly={agent.isDefault} onChange={event => setName(event.target.value)} />
          {!agent.isDefault && (
            <Button type="submit" busy={saving} disabled={isUnchanged}>
              {tCommon('actions.save')}
            </Button>
          )}
        </div>
      </Field>
      <FormRow title={t('settingsDialog.agentIdLabel')}>
        <p className="muted">{agent.id}</p>
      </FormRow>
      <FormRow title={t('settingsDialog.modelLabel')}>
        <p className="muted">{modelName(agent, t) + inheritedSuffix(agent.inheritedModel, t)}</p>
      </FormRow>
      <FormRow title={t('settingsDialog.channelsTitle')}>
        <p className="muted">{t('settingsDialog.channelsDescription')}</p>
        {channels === undefined ? null : channels.length > 0 ? (
          <ul className="agent-channels">
            {channels.map(({ channelType, channelName, label, account }) => (
              <li key={`${channelType} ${account.accountId}`}>
                <ChannelIcon channelType={channelType} />
                <div>
                  <b>{label}</b>
                  <p className="entry-line">
                    {channelName} · {account.accountId === 'default' ? label : account.accountId}
                  </p>
                  {account.lastError && (
                    <p className="entry-line text-danger-text">{errorWords(account.lastError)}</p>
                  )}
                </div>
              </li>
            ))}
          </ul>
        ) : (
          <p>
            {t(
              agent.channelTypes.length > 0
                ? 'settingsDialog.channelsManagedInChannels'
                : 'settingsDialog.noChannels',
            )}
          </p>
        )}
      </FormRow>
    </FormDialog>
  )
}

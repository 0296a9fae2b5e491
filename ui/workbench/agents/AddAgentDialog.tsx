/*
 * Collects a name and a workspace choice for a new agent and hands them to the agents store.
 * Submitting runs through `create` from useBusy, whose `creating` flag marks both the form and its
 * save button. tellOutcome gets the request with the texts for success and failure, and its result
 * decides whether the dialog closes. After a failure it stays open with the input kept, ready for
 * another try.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Field, Input } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { Switch } from '../../base/components/Toggles'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { tellOutcome } from '../../base/tell-outcome'
import { useAgentsStore } from './agents-store'

export function AddAgentDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('agents')
  const { t: tCommon } = useTranslation()
  const [name, setName] = useState('')
  const [inheritWorkspace, setInheritWorkspace] = useState(false)
  const life = useLifetime()
  const [creating, create] = useBusy()

  const submit = async () => {
    // The name goes out trimmed: " Bot " is sent as "Bot". getState reads the action without
    // subscribing the dialog to the store.
    const work = useAgentsStore.getState().createAgent(name.trim(), { inheritWorkspace })
    const failed = (error: string) => t('toast.agentCreateFailed', { error })
    const isDone = await tellOutcome(work, t('toast.agentCreated'), failed)
    // Cancel works while the request is still under way. A dialog that is gone by then must not
    // call onClose, as the parent may have opened a new one that this would close.
    if (isDone && !life.aborted) onClose()
  }
  return (
    <FormDialog
      keepOpen
      saving={creating}
      title={t('createDialog.title')}
      description={t('createDialog.description')}
      onSubmit={() => void create(submit)}
      onClose={onClose}
      buttons={
        <>
          <DialogButton variant="secondary" onClick={onClose}>
            {tCommon('actions.cancel')}
          </DialogButton>
          <DialogButton type="submit" busy={creating} busyText={t('creating')} disabled={!name.trim()}>
            {tCommon('actions.save')}
          </DialogButton>
        </>
      }
    >
      <Field inMargin label={t('createDialog.nameLabel')}>
        <Input
          ref={takeFocus}
          value={name}
          placeholder={t('createDialog.namePlaceholder')}
          onChange={event => setName(event.target.value)}
        />
      </Field>
      <Field inMargin label={t('createDialog.inheritWorkspaceLabel')}>
        <div className="form-line">
          {t('createDialog.inheritWorkspaceDescription')}
          <Switch checked={inheritWorkspace} onChange={setInheritWorkspace} />
        </div>
      </Field>
    </FormDialog>
  )
}

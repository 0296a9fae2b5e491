/*
 * Takes the place of the mail page while the mail skill can't be used, and offers a button that
 * asks again. `isInstalled` picks the texts, but it means little while the list of skills is empty
 * and the gateway is stopped or has reported an error. In that state the explanation and the way
 * to the skills page are left out, and only the title, the alerts and the button remain.
 */
import { Mail } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { Column } from '../../base/components/Page'
import { useBusy } from '../../base/components/use-busy'
import { useSkillsStore } from '../skills/skills-store'
import { GatewayAlert } from '../GatewayAlert'
import { useGatewayRunning } from '../use-gateway'
import { useMailAssistantStore } from './mail-assistant-store'

/** The page while the mail skill isn't installed, or is switched off. */
export function NoMailSkill({ isInstalled }: { isInstalled: boolean }) {
  // The group of texts below `mail` from which title, explanation and button are taken, for
  // example `disabledSkill.again`.
  const texts = isInstalled ? 'disabledSkill' : 'missingSkill'
  const { t: tMail } = useTranslation('mail')
  const { t } = useTranslation()
  const { t: tSkills } = useTranslation('skills')
  const isRunning = useGatewayRunning()
  // An error makes the skill's state unknown only if the list is empty: skills loaded earlier
  // still count after a later request has failed.
  const error = useSkillsStore(state => state.error)
  // Without the gateway's list nobody knows whether the skill is installed.
  const isUnknown = useSkillsStore(state => state.skills.length === 0) && (!isRunning || error !== undefined)
  const [asking, ask] = useBusy()
  const navigate = useNavigate()
  const askAgain = async () => {
    // A skill that was installed meanwhile may need other packages.
    const { loadDependencyStatus } = useMailAssistantStore.getState()
    // Neither request needs the other's answer, so they run side by side. If one fails, the
    // promise rejects without waiting for the other.
    await Promise.all([useSkillsStore.getState().fetchSkills(), loadDependencyStatus()])
  }
  return (
    <>
      <Column className="mail-alert">
        <GatewayAlert warning={`${t('gateway.warning')} ${t('gateway.notRunningDesc')}`} />
        {isRunning && error && <Alert tone="danger">{tSkills(`toast.${error}`)}</Alert>}
      </Column>
      <EmptyState
        icon={Mail}
        heading="h2"
        title={tMail(`${texts}.title`)}
        text={isUnknown ? undefined : tMail(`${texts}.text`)}
      >
        <div className="button-row">
          {!isUnknown && <Button onClick={() => void navigate('/skills')}>{tMail('toSkills')}</Button>}
          <Button variant="secondary" busy={asking} onClick={() => void ask(askAgain)}>
            {tMail(`${texts}.again`)}
          </Button>
        </div>
      </EmptyState>
    </>
  )
}

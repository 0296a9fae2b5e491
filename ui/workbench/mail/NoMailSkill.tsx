import { Mail } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { Column } from '../../base/components/Page'
import { useBusy } from '../../base/components/use-busy'
import { useSkillsStore } from '../skills/skills-store'
import { useGatewayRunning } from '../use-gateway'
import { useMailAssistantStore } from './mail-assistant-store'

const MISSING = {
  title: '邮件助手暂不可用',
  text: '当前没有检测到可用的 `imap-smtp-email` skill。请先安装并启用这个 skill，再回来继续配置邮箱。',
  again: '重新检测',
}
const SWITCHED_OFF = {
  title: '邮件助手尚未启用',
  text: '已检测到 `imap-smtp-email` skill，但它当前处于关闭状态。请先启用后再配置邮箱。',
  again: '刷新状态',
}

/** The page while the mail skill isn't installed, or is switched off. */
export function NoMailSkill({ isInstalled }: { isInstalled: boolean }) {
  const { title, text, again } = isInstalled ? SWITCHED_OFF : MISSING
  const { t } = useTranslation()
  const { t: tSkills } = useTranslation('skills')
  const isRunning = useGatewayRunning()
  const error = useSkillsStore(state => state.error)
  const [asking, ask] = useBusy()
  const navigate = useNavigate()
  const askAgain = async () => {
    // A skill that was installed meanwhile may need other packages.
    const { loadDependencyStatus } = useMailAssistantStore.getState()
    await Promise.all([useSkillsStore.getState().fetchSkills(), loadDependencyStatus()])
  }
  return (
    <>
      <Column className="mail-alert">
        {!isRunning && <Alert>{`${t('gateway.warning')} ${t('gateway.notRunningDesc')}`}</Alert>}
        {isRunning && error && <Alert tone="danger">{tSkills(`toast.${error}`)}</Alert>}
      </Column>
      <EmptyState icon={Mail} heading="h2" title={title} text={text}>
        <div className="button-row">
          <Button onClick={() => void navigate('/skills')}>前往技能中心</Button>
          <Button variant="secondary" busy={asking} onClick={() => void ask(askAgain)}>
            {again}
          </Button>
        </div>
      </EmptyState>
    </>
  )
}

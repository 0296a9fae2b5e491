import { MAIL_SKILL_SLUG } from '#contract/mail-assistant'
import { ArrowLeft } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { Button } from '../../base/components/Button'
import { PageHead, Sheet } from '../../base/components/Page'
import { WaitingLine } from '../../base/components/Waiting'
import { useSkillsStore } from '../skills/skills-store'
import { CHAT_PATH } from '../chat/go-to-chat'
import { useGatewayComing, useGatewayRunning } from '../use-gateway'
import { useMailAssistantStore } from './mail-assistant-store'
import './mail.css'
import { MailboxSetUp } from './MailboxSetUp'
import { MailReady } from './MailReady'
import { NoMailSkill } from './NoMailSkill'
import { useMailTask } from './use-mail-task'

/** Connects the user's mailbox, and hands tasks about it to the agent. */
export function MailAssistant() {
  const { t } = useTranslation('mail')
  const isRunning = useGatewayRunning()
  const skills = useSkillsStore(state => state.skills)
  const { configStatus, dependencyStatus } = useMailAssistantStore()
  const isComing = useGatewayComing()
  /** Whether the gateway ran when the page's requests were sent that have ended, be it with a success or a failure. */
  const [answeredWhileRunning, setAnswered] = useState<boolean>()
  // Only a running gateway knows the skills.
  const isAnswered = answeredWhileRunning === isRunning && !isComing
  const isPrepared = isAnswered || (skills.length > 0 && configStatus && dependencyStatus)
  const [editing, setEditing] = useState(false)
  const task = useMailTask()

  useLayoutEffect(() => useMailAssistantStore.getState().openSession(), [])
  // Repeated when the gateway has started: a stopped gateway reports no skills.
  useLayoutEffect(() => {
    const { fetchSkills } = useSkillsStore.getState()
    const { loadConfig, loadDependencyStatus } = useMailAssistantStore.getState()
    let isLatest = true
    void Promise.allSettled([fetchSkills(), loadConfig(), loadDependencyStatus()]).then(
      () => isLatest && setAnswered(isRunning),
    )
    return () => void (isLatest = false)
  }, [isRunning])

  const page = useRef<HTMLDivElement>(null)
  // The control that had the keyboard may be gone; the page itself takes its place.
  useLayoutEffect(() => {
    if (document.activeElement === document.body) page.current?.focus()
  })

  const view = () => {
    const skill = skills.find(({ id, slug }) => id === MAIL_SKILL_SLUG || slug === MAIL_SKILL_SLUG)
    if (!skill?.enabled) return <NoMailSkill isInstalled={skill !== undefined} />
    if (!configStatus?.configured || editing) return <MailboxSetUp onDone={() => setEditing(false)} />
    return <MailReady task={task} onEdit={() => setEditing(true)} />
  }
  return (
    <Sheet>
      <div ref={page} tabIndex={-1} className="scroll flex flex-col outline-none">
        {isPrepared ? (
          <>
            <MailHead />
            {view()}
          </>
        ) : (
          <div className="m-auto">
            <WaitingLine>{t('preparing')}</WaitingLine>
          </div>
        )}
      </div>
    </Sheet>
  )
}

function MailHead() {
  const { t } = useTranslation('mail')
  const navigate = useNavigate()
  const { state } = useLocation() as { state: { returnToMailSession?: boolean } | null }
  const leave = () => {
    useMailAssistantStore.getState().setSessionActive(state?.returnToMailSession === true)
    void navigate(CHAT_PATH)
  }
  return (
    <PageHead title={t('title')} subtitle={t('subtitle')}>
      <Button variant="secondary" icon={ArrowLeft} onClick={leave}>
        {t('backToChat')}
      </Button>
    </PageHead>
  )
}

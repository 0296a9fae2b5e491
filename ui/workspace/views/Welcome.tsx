import { useTranslation } from 'react-i18next'
import { Chip } from '../../base/components/Composer'
import { Column } from '../../base/components/Page'
import { questionWaits } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'

const COMMON = ['progress', 'decisions', 'risks', 'todos']
const MORE = ['compareReviews', 'unresolved', 'createPpt', 'analyzeRisks', 'overdueTasks', 'weeklyDecisions']

/** Asks the question. If it can't be sent yet, it waits in the composer. */
function choose(question: string): void {
  const state = useMeetingWorkspaceStore.getState()
  const { draft, sendMessage, setDraft } = state
  if (!questionWaits(state)) void sendMessage(question)
  else if (!draft.includes(question)) setDraft([draft.trimEnd(), question].filter(Boolean).join('\n\n'))
}

/** Suggests questions while the conversation is empty. */
export function Welcome() {
  const { t } = useTranslation()
  const question = (name: string) => {
    const text = t(`meetingWorkspace.questions.${name}`)
    return { children: text, onClick: () => choose(text) }
  }
  return (
    <Column className="middle welcome">
      <h2 className="welcome-title">{t('meetingWorkspace.welcome.title')}</h2>
      <p className="welcome-text">{t('meetingWorkspace.welcome.description')}</p>
      <h3>{t('meetingWorkspace.welcome.frequentQuestions')}</h3>
      <div className="suggestions">
        {COMMON.map(name => (
          <button type="button" key={name} className="suggestion" {...question(name)} />
        ))}
      </div>
      <h3>{t('meetingWorkspace.welcome.moreExamples')}</h3>
      <div className="examples">
        {MORE.map(name => (
          <Chip key={name} {...question(name)} />
        ))}
      </div>
    </Column>
  )
}

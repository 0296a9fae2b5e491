import { useTranslation } from 'react-i18next'
import { SpokenAnswer } from '../../base/components/SpokenAnswer'
import type { ShownMessage } from '../run-state'
import { selectBusy } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'

/** Has a screen reader say an answer. Of a long report it only says that it is ready; errors are alerts already. */
export function SpokenMessage({ message }: { message: ShownMessage | undefined }) {
  const { t } = useTranslation()
  const isBusy = useMeetingWorkspaceStore(selectBusy)
  const { role = 'user', content } = message ?? {}
  const words = role === 'report_result' ? t('meetingWorkspace.conversation.reportComplete') : content
  return <SpokenAnswer awaited={isBusy} answer={role === 'user' || role === 'error' ? undefined : words} />
}

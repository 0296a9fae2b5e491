import { Package } from 'lucide-react'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import { errorWords } from '../../base/host/error-words'
import { useMailAssistantStore } from './mail-assistant-store'
import { repairPackages } from './mailbox-actions'

/** Names the packages that the mail skill lacks, and lets the user install them. */
export function DependencyPanel() {
  const { dependencyStatus: status, checkingDependencies, installingDependencies } = useMailAssistantStore()
  const { loadDependencyStatus } = useMailAssistantStore.getState()
  if (status?.installed && !installingDependencies) return null
  const missing = status?.success ? status.missingPackages : []
  return (
    <Alert icon={Package} title="邮件助手运行时依赖">
      <p>
        {checkingDependencies
          ? '正在检查邮件助手依赖状态…'
          : '检测到邮件运行环境异常，不过别担心。Kelvane 会优先尝试自动修复；如果这一步没成功，你也可以直接告诉 Kelvane 帮你继续处理。'}
      </p>
      {missing.length > 0 && <p>缺失包：{missing.join(', ')}</p>}
      {status?.success === false && <p className="field-hint line-clamp-3">{errorWords(status.error)}</p>}
      <p>这通常不影响你继续描述需求。修复按钮只是兜底手段，不需要担心自己把环境弄坏。</p>
      <div className="button-row">
        <Button
          small
          busy={installingDependencies}
          disabled={checkingDependencies}
          onClick={() => void repairPackages()}
        >
          一键修复依赖
        </Button>
        <Button
          small
          variant="secondary"
          busy={checkingDependencies}
          disabled={installingDependencies}
          onClick={() => void loadDependencyStatus().catch(() => undefined)}
        >
          重新检查
        </Button>
      </div>
      <p className="field-hint">安装位置：{status?.success ? status.installDir : '~/.openclaw/workspace'}</p>
    </Alert>
  )
}

import { ExternalLink } from 'lucide-react'
import { Button } from '../../base/components/Button'
import { openGuideLink } from './mailbox-actions'
import type { MailboxPreset } from './mailbox-presets'

/** How the user gets a code or password for other programs from their mail provider. */
export function CodeGuide({ guide, onClose }: { guide: MailboxPreset['guide']; onClose: () => void }) {
  return (
    <section className="card guide">
      <div className="guide-head">
        <h3 className="section-title">{guide.title}</h3>
        <Button small variant="secondary" onClick={onClose}>
          收起指南
        </Button>
      </div>
      <p className="muted">如果你不确定“授权码 / 应用专用密码”在哪里，可以按下面的步骤去网页版邮箱里找。</p>
      <div className="prose">
        <ol>
          {guide.steps.map(step => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      </div>
      {guide.links.length > 0 && (
        <div className="button-row">
          {guide.links.map(({ label, address }) => (
            <Button
              key={label}
              small
              variant="soft"
              icon={ExternalLink}
              onClick={() => void openGuideLink(address)}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
    </section>
  )
}

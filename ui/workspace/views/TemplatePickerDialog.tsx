import { FileText, Presentation } from 'lucide-react'
import { RadioGroup } from 'radix-ui'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { DocumentKind, WorkspaceTemplate } from '#contract/meeting-workspace'
import { Badge } from '../../base/components/Badge'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { listBuiltInTemplates } from '../built-in-templates'

interface Props {
  open: boolean
  kind: DocumentKind
  /** The code of the outline's present template. */
  current: string | undefined
  onClose: () => void
  onSelect: (template: WorkspaceTemplate) => void
}

/** Lets the user replace an outline by that of another built-in template. */
export const TemplatePickerDialog = ({ open, ...props }: Props) => (open ? <Picker {...props} /> : null)

function Picker({ kind, current, onClose, onSelect }: Omit<Props, 'open'>) {
  const { t } = useTranslation()
  const templates = useMemo(() => listBuiltInTemplates(kind), [kind])
  const [chosen, choose] = useState(current ?? templates[0]?.templateCode)
  const title = t('meetingWorkspace.templates.change', { kind: t(`meetingWorkspace.templates.${kind}`) })
  const Sign = kind === 'report' ? FileText : Presentation
  const apply = () => {
    const template = templates.find(({ templateCode }) => templateCode === chosen)
    if (template) onSelect(template)
    onClose()
  }
  return (
    <ModalDialog
      open
      title={title}
      cardClassName="w-124"
      onEscape={onClose}
      onMaskClick={onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onClose}>
            {t('meetingWorkspace.actions.cancel')}
          </DialogButton>
          <DialogButton onClick={apply}>{t('meetingWorkspace.templates.apply')}</DialogButton>
        </DialogFooter>
      }
    >
      <RadioGroup.Root className="templates" aria-label={title} value={chosen ?? null} onValueChange={choose}>
        {templates.map(template => (
          <RadioGroup.Item key={template.templateCode} value={template.templateCode} className="template">
            <Sign className="icon" />
            <span>
              <b>{template.templateName}</b>
              {template.defaultSelected && <Badge>{t('meetingWorkspace.templates.default')}</Badge>}
            </span>
            <span className="muted">{t(...sizeOf(template))}</span>
            <small>{template.description}</small>
          </RadioGroup.Item>
        ))}
      </RadioGroup.Root>
    </ModalDialog>
  )
}

const sizeOf = ({ kind, outline }: WorkspaceTemplate): [string, { count: number }] => [
  `meetingWorkspace.templates.${kind === 'report' ? 'sections' : 'pages'}`,
  { count: outline.length },
]

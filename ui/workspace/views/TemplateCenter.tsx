import { FileText, Presentation } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { DocumentKind, WorkspaceTemplate } from '#contract/meeting-workspace'
import { Badge } from '../../base/components/Badge'
import { Card } from '../../base/components/Card'
import { Chip } from '../../base/components/Composer'
import { Column, PageHead } from '../../base/components/Page'
import { listBuiltInTemplates } from '../built-in-templates'
import { meetingWorkspaceApi } from '../workspace-service'

const FILTERS = ['all', 'report', 'ppt'] as const
const LISTED_SECTIONS = 6

/** Shows all templates. They are applied elsewhere, on an outline's card. */
export function TemplateCenter() {
  const { t } = useTranslation()
  const [kind, setKind] = useState<DocumentKind | 'all'>('all')
  const templates = useTemplates().filter(template => kind === 'all' || template.kind === kind)
  return (
    <div className="scroll">
      <PageHead
        title={t('meetingWorkspace.templates.center')}
        subtitle={t('meetingWorkspace.templates.description')}
      />
      <Column>
        <div className="button-row">
          {FILTERS.map(filter => (
            <Chip key={filter} active={filter === kind} onClick={() => setKind(filter)}>
              {t(`meetingWorkspace.templates.${filter}`)}
            </Chip>
          ))}
        </div>
        <div className="template-cards">
          {templates.map(template => (
            <Template key={`${template.kind}-${template.templateCode}`} template={template} />
          ))}
        </div>
      </Column>
    </div>
  )
}

function Template({ template }: { template: WorkspaceTemplate }) {
  const { t } = useTranslation()
  const { kind, templateName, description, outline, defaultSelected } = template
  return (
    <Card title={templateName} icon={kind === 'report' ? FileText : Presentation}>
      <Badge>{t(`meetingWorkspace.templates.${kind}`)}</Badge>
      {defaultSelected && <Badge tone="accent">{t('meetingWorkspace.templates.default')}</Badge>}
      <p>{description}</p>
      <ol className="muted">
        {outline.slice(0, LISTED_SECTIONS).map(({ id, title }) => (
          <li key={id}>{title}</li>
        ))}
        {outline.length > LISTED_SECTIONS && (
          <li>{t('meetingWorkspace.templates.totalItems', { count: outline.length })}</li>
        )}
      </ol>
    </Card>
  )
}

/** The cloud's templates, or the built-in ones when it has none to offer. */
function useTemplates(): WorkspaceTemplate[] {
  const [templates, setTemplates] = useState(() => listBuiltInTemplates())
  useEffect(() => {
    let isShown = true
    meetingWorkspaceApi.listTemplates().then(
      found => {
        if (isShown && found.length > 0) setTemplates(found)
      },
      (error: unknown) => console.warn('[meeting-workspace] No templates from the cloud:', error),
    )
    return () => {
      isShown = false
    }
  }, [])
  return templates
}

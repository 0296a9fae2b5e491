import type { DocumentKind, WorkspaceTemplate } from '#contract/meeting-workspace'
import type { builtInTemplates } from '../base/i18n/en/common/workspace-templates'
import { getTranslator } from '../base/i18n/i18n'
import type { ShownMessage } from './run-state'

/** The templates in the order in which they are offered. The first of each kind is the usual one. */
const TEMPLATES: [DocumentKind, templateCode: keyof typeof builtInTemplates][] = [
  ['report', 'mgmt-weekly'],
  ['ppt', 'mgmt-brief-9'],
  ['report', 'project-daily'],
  ['ppt', 'status-update-6'],
  ['report', 'risk-review'],
  ['ppt', 'risk-deepdive-8'],
]

/** The built-in templates in the user's language: those of one kind, or all. */
export const listBuiltInTemplates = (wanted?: DocumentKind): WorkspaceTemplate[] =>
  TEMPLATES.filter(([kind]) => !wanted || kind === wanted).map(([kind, templateCode]) => {
    const t = getTranslator()
    const texts = `meetingWorkspace.templates.builtIn.${templateCode}`
    const titles = t(`${texts}.sections`, { returnObjects: true }) as string[]
    return {
      kind,
      templateCode,
      templateName: t(`${texts}.name`),
      description: t(`${texts}.description`),
      defaultSelected: templateCode.startsWith('mgmt'),
      outline: titles.map((title, index) => ({
        id: `${kind === 'report' ? 'ro' : 'po'}-${index + 1}`,
        title: kind === 'ppt' ? `${String(index + 1).padStart(2, '0')} ${title}` : title,
        enabled: true,
      })),
    }
  })

/** What an outline becomes by a built-in template; undefined for other templates. */
export function outlineByTemplate(kind: DocumentKind, code: string): Partial<ShownMessage> | undefined {
  const template = listBuiltInTemplates(kind).find(({ templateCode }) => templateCode === code)
  if (!template) return undefined
  const { templateCode, templateName, outline } = template
  const text = kind === 'report' ? 'reportTemplate' : 'slidesTemplate'
  const content = getTranslator()(`meetingWorkspace.notices.${text}`, {
    name: templateName,
    count: outline.length,
  })
  const pages = kind === 'ppt' && { targetPageCount: outline.length, maxPageCount: outline.length }
  return { content, templateCode, templateName, outline, ...pages }
}

import type { LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import type { DocumentKind, OutlineItem, WorkspaceTemplate } from '#contract/meeting-workspace'
import { Refusal, type Capability } from '../capability'
import { textsIn, type CloudTexts } from '../languages/texts'
import type { PointKind } from '../sample-meetings/sample-meeting'
import { lastConversation } from './conversations'

/** What belongs in a chapter or slide. */
export type Section = readonly PointKind[] | 'cover' | 'sources'

export interface Template {
  kind: DocumentKind
  /** By which its name and the titles of its sections are found in each language. */
  code: keyof CloudTexts['templates']
  sections: readonly Section[]
}

const templates: readonly Template[] = [
  {
    kind: 'report',
    code: 'mgmt-weekly',
    sections: [['headline'], ['done', 'figure'], ['decision'], ['risk'], ['task'], ['next'], ['need']],
  },
  {
    kind: 'report',
    code: 'project-daily',
    sections: [['done'], ['task'], ['risk', 'open'], ['next'], ['need']],
  },
  {
    kind: 'report',
    code: 'risk-review',
    sections: [['headline'], ['risk'], ['done'], ['task'], ['next', 'open']],
  },
  {
    kind: 'ppt',
    code: 'mgmt-brief-9',
    sections: [
      'cover',
      ['headline'],
      ['decision'],
      ['done'],
      ['figure'],
      ['risk'],
      ['open'],
      ['next', 'task'],
      ['need'],
    ],
  },
  {
    kind: 'ppt',
    code: 'status-update-6',
    sections: ['cover', ['headline'], ['done', 'figure'], ['risk'], ['next', 'task'], ['need']],
  },
  {
    kind: 'ppt',
    code: 'risk-deepdive-8',
    sections: ['cover', ['headline'], ['risk'], ['figure'], ['task'], ['open'], ['need'], 'sources'],
  },
  {
    kind: 'ppt',
    code: 'product-proposal-8',
    sections: ['cover', ['risk'], ['headline'], ['done'], ['figure'], ['open'], ['next', 'task'], ['need']],
  },
]

export function templateOf(kind: DocumentKind, code: unknown): Template {
  const found = templates.find(template => template.kind === kind && template.code === code)
  if (!found) throw new Refusal(1001, 'No such template')
  return found
}

/** Sections have the same ids as in the application's own templates, which have the same codes and sections. */
const idPrefix = (kind: DocumentKind) => (kind === 'report' ? 'ro' : 'po')

const placeOf = ({ id }: OutlineItem): number => Number(id.split('-').at(-1)) - 1

export const outlineOf = ({ kind, code }: Template, language: LanguageCode): OutlineItem[] =>
  textsIn(language).templates[code].sections.map((title, index) => ({
    id: `${idPrefix(kind)}-${index + 1}`,
    title: (kind === 'ppt' ? `${String(index + 1).padStart(2, '0')} ` : '') + title,
    enabled: true,
  }))

export const sectionOf = ({ sections }: Template, item: OutlineItem): Section | undefined =>
  sections[placeOf(item)]

/** What to write in a section: without meetings and files, a document is a form that the user fills in. */
export function hintsOf(template: Template, item: OutlineItem, language: LanguageCode): string[] {
  const { templates: own, hints } = textsIn(language)
  if (template.code === 'product-proposal-8')
    return own[template.code].hints[placeOf(item)]?.split('\n') ?? []
  const section = sectionOf(template, item)
  return typeof section === 'object' ? section.map(kind => hints[kind]) : []
}

function record(template: Template, language: LanguageCode): WorkspaceTemplate {
  const { kind, code } = template
  const { name, description } = textsIn(language).templates[code]
  return {
    kind,
    templateCode: code,
    templateName: name,
    description,
    outline: outlineOf(template, language),
    defaultSelected: code.startsWith('mgmt'),
  }
}

export const workspaceTemplates: Capability = {
  meetingService: {
    'GET meeting-workspace/templates'(call) {
      const kind = call.query.get('kind')
      const language = resolveSupportedLanguage(lastConversation(call)?.locale)
      return templates
        .filter(template => !kind || template.kind === kind)
        .map(template => record(template, language))
    },
  },
}

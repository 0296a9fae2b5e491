import type { TFunction } from 'i18next'
import type { WorkspaceCitation } from '#contract/meeting-workspace'

const joined = (...parts: (string | undefined | false)[]): string => parts.filter(Boolean).join(' · ')

/** What a source is called, and the line below its name. */
export function describeSource(citation: WorkspaceCitation, t: TFunction) {
  const { url, fileName, page, section } = citation
  const kind = citation.sourceType ?? (url ? 'web' : fileName ? 'file' : 'meeting')
  const unknown = t('meetingWorkspace.evidence.unknownSource')
  if (kind === 'file') {
    const place = page !== undefined && t('meetingWorkspace.evidence.page', { page })
    return { kind, heading: fileName || unknown, details: joined(place, section) }
  }
  if (kind === 'web')
    return { kind, heading: citation.title || url || unknown, details: citation.publishedAt || url || '' }
  const { meetingTitle, meetingDate, speaker, time } = citation
  return { kind, heading: meetingTitle || unknown, details: joined(meetingDate, speaker, time) }
}

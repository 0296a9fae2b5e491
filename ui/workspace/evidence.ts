import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { workspace } from './workspace-state'

/** Opens the drawer on one of an answer's sources. Each gets its number. */
export function openEvidence(
  wanted: WorkspaceCitation,
  all: readonly WorkspaceCitation[] = workspace.getState().citations,
): void {
  const citations = all.map((citation, at) => ({ ...citation, index: citationNumber(citation, at) }))
  const isWanted = (citation: WorkspaceCitation) =>
    wanted.id
      ? citation.id === wanted.id
      : citation.meetingId === wanted.meetingId &&
        citation.time === wanted.time &&
        citation.text === wanted.text
  const activeCitation = citations.find(isWanted) ??
    citations[0] ?? { ...wanted, index: citationNumber(wanted, 0) }
  workspace.setState({ evidenceOpen: true, activeCitation, citations })
}

/** The number by which the answer's text names a source: the source's own, else its place in the list. */
export const citationNumber = ({ index }: WorkspaceCitation, place: number): number => index ?? place + 1

import type { TemporaryReference } from '#contract/meeting-workspace'

/** What is left of the picked meetings and files without those in `gone`. */
export function withoutReferences(
  picked: TemporaryReference,
  gone: Partial<Pick<TemporaryReference, 'meetingIds' | 'attachmentIds'>>,
): TemporaryReference {
  const meetings = picked.meetingIds.map(id => !gone.meetingIds?.includes(id))
  const files = picked.attachmentIds.map(id => !gone.attachmentIds?.includes(id))
  return {
    ...picked,
    meetingIds: picked.meetingIds.filter((_, at) => meetings[at]),
    meetingNames: picked.meetingNames.filter((_, at) => meetings[at]),
    attachmentIds: picked.attachmentIds.filter((_, at) => files[at]),
    fileNames: picked.fileNames.filter((_, at) => files[at]),
  }
}

/** Files lie in their conversation, and stay there. */
export const withoutFiles = (picked: TemporaryReference): TemporaryReference =>
  withoutReferences(picked, { attachmentIds: picked.attachmentIds })

/** The picked meetings and files behind those of an earlier question, each once. */
export function withReferences(earlier: TemporaryReference, picked: TemporaryReference): TemporaryReference {
  const others = withoutReferences(picked, earlier)
  return {
    mode: picked.mode === 'none' ? earlier.mode : picked.mode,
    meetingIds: [...earlier.meetingIds, ...others.meetingIds],
    meetingNames: [...earlier.meetingNames, ...others.meetingNames],
    attachmentIds: [...earlier.attachmentIds, ...others.attachmentIds],
    fileNames: [...earlier.fileNames, ...others.fileNames],
  }
}

import { toast } from '../../base/chrome/toast'
import { isLoginExpired, tellExpiredLogin } from '../../base/cloud/auth-store'
import { getTranslator } from '../../base/i18n/i18n'
import { useMeetingWorkspaceStore } from '../workspace-store'

const MOST_FILES = 10
const MOST_BYTES = 20 * 1024 * 1024
export const ACCEPTED_FILES = '.txt,.md,.csv,.tsv,.json,.log,.xml,.html,.srt,.vtt,.pdf,.docx,.pptx,.xlsx'
const ENDINGS = ACCEPTED_FILES.split(',')

/** Why none of these files is taken. */
function complaintAbout(files: readonly File[], attached: number): string | undefined {
  const isKnown = ({ name }: File) => ENDINGS.some(ending => name.toLowerCase().endsWith(ending))
  if (!files.every(isKnown)) return 'unsupportedFile'
  if (files.some(({ size }) => size > MOST_BYTES)) return 'uploadFailed'
  return attached + files.length > MOST_FILES ? 'tooManyFiles' : undefined
}

const complain = (complaint: string) =>
  void toast.error(getTranslator()(`meetingWorkspace.composer.${complaint}`))

/** Tells that the cloud hasn't done what it was asked for. During a recording the reason may be an expired login. */
export function tellFailure(failure: 'uploadFailed' | 'deleteFailed', error: unknown): void {
  console.warn(`[meeting-workspace] ${failure}:`, error)
  if (isLoginExpired()) tellExpiredLogin()
  else complain(failure)
}

function addFiles(files: File[]): void {
  const { attachFiles, temporaryReference, filesOnTheirWay, isBeginningAnew } =
    useMeetingWorkspaceStore.getState()
  if (isBeginningAnew) return
  const complaint = complaintAbout(files, temporaryReference.attachmentIds.length + filesOnTheirWay)
  if (complaint) return complain(complaint)
  attachFiles(files).catch((error: unknown) => tellFailure('uploadFailed', error))
}

/** Uploads what was chosen or dropped. Not before a new conversation is there: files lie in theirs. */
export function useUploads() {
  const uploading = useMeetingWorkspaceStore(state => state.filesOnTheirWay > 0)
  const canAdd = useMeetingWorkspaceStore(state => !state.isBeginningAnew)
  return { uploading, canAdd, addFiles }
}

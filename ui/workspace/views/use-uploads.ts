import { useState } from 'react'
import { toast } from 'sonner'
import { getTranslator } from '../../shell/i18n/i18n'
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

/** Uploads what was chosen or dropped, one file after another. */
export function useUploads() {
  const [pending, setPending] = useState(0)
  const addFiles = (files: File[]) => {
    const complain = (complaint: string) =>
      void toast.error(getTranslator()(`meetingWorkspace.composer.${complaint}`))
    const { attachFile, temporaryReference } = useMeetingWorkspaceStore.getState()
    const complaint = complaintAbout(files, temporaryReference.attachmentIds.length + pending)
    if (complaint) return complain(complaint)
    if (files.length === 0) return undefined
    const upload = async () => {
      for (const file of files) await attachFile(file)
    }
    setPending(count => count + files.length)
    upload()
      .catch((error: unknown) => {
        console.warn('[meeting-workspace] A file was not uploaded:', error)
        complain('uploadFailed')
      })
      .finally(() => setPending(count => count - files.length))
    return undefined
  }
  return { uploading: pending > 0, addFiles }
}

/*
 * Takes files into the draft of a talk and has the host copy them. Each file enters the chat store
 * as `staging`, and `stage` then turns it into `ready` or `error`, finding it by its id. The
 * `source` stays with the attachment, so that a retry can begin again from the same path or
 * `File`.
 */
import type { StagedFile } from '#contract/files'
import { ownerOfRecords } from '../../base/cloud/own-records'
import { apiRequest } from '../../base/host/api-request'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { useChatStore } from './chat-store'
import { fileNameOf, mimeTypeForPath } from './message-files'
import { draftIn, openDraft, type Draft, type StagedAttachment } from './talk-rules'

/** The message that the user is writing in the open talk. */
export const useChatDraft = (): Draft => useChatStore(openDraft)

const openKey = () => useChatStore.getState().currentSessionKey
const attachmentsIn = (key: string) => draftIn(useChatStore.getState(), key).attachments

/** Copies one file after another. A file that can't be read doesn't keep the others back. */
async function stage(added: readonly StagedAttachment[]): Promise<void> {
  const { changeFile } = useChatStore.getState()
  for (const { id, source } of added) {
    try {
      // The id comes after the copy's fields, so that none of them can replace the one by which
      // the store finds the file.
      changeFile(id, { ...(await copyOf(source)), id, status: 'ready' })
    } catch (error) {
      console.warn('[chat] A file was not attached:', error)
      changeFile(id, { status: 'error', error: errorWords(error) })
    }
  }
}

/**
 * The default `key` is read when the call is made, so a caller that has waited must pass the one
 * it took before. The files are written to the draft before the first copy starts.
 */
export function attach(sources: readonly (string | File)[], key = openKey()): Promise<void> {
  const added = sources.map(placeFor)
  useChatStore.getState().write({ attachments: [...attachmentsIn(key), ...added] }, key)
  return stage(added)
}

/** Lets the user choose files of this computer. */
export async function pickFiles(): Promise<void> {
  // Another talk may be open, or somebody else signed in, when the user has chosen.
  const [key, owner] = [openKey(), ownerOfRecords()]
  const properties = ['openFile', 'multiSelections'] as const
  const { canceled, filePaths } = await apiRequest('dialog:open', { properties: [...properties] })
  // The earlier key goes along, so the files land in the talk for which the dialog was opened.
  if (!canceled && owner === ownerOfRecords()) await attach(filePaths, key)
}

export const detach = (id: string): void =>
  useChatStore.getState().write({ attachments: attachmentsIn(openKey()).filter(one => one.id !== id) })

export function retryFailed(): Promise<void> {
  const failed = attachmentsIn(openKey()).filter(({ status }) => status === 'error')
  // All are marked before the first copy starts, so that a second click finds none of them failed
  // and copies nothing twice.
  for (const { id } of failed) useChatStore.getState().changeFile(id, { status: 'staging', error: undefined })
  return stage(failed)
}

/**
 * A path tells nothing about the size, hence 0 until the copy brings it; a `File` knows its own.
 */
const placeFor = (source: string | File): StagedAttachment => ({
  id: crypto.randomUUID(),
  ...(typeof source === 'string'
    ? { fileName: fileNameOf(source), mimeType: mimeTypeForPath(source), fileSize: 0 }
    : { fileName: source.name, mimeType: source.type, fileSize: source.size }),
  stagedPath: '',
  preview: null,
  status: 'staging',
  source,
})

/**
 * The host can read a path by itself, but a `File` has to be sent as base64.
 */
async function copyOf(source: string | File): Promise<StagedFile> {
  if (typeof source !== 'string') {
    const { name: fileName, type } = source
    const file = { base64: await readBase64(source), fileName, mimeType: type || 'application/octet-stream' }
    return callRoute('POST /api/files/stage-buffer', { body: file })
  }
  // The route works on lists; for a single path, an empty answer counts as a failure.
  const [copy] = await callRoute('POST /api/files/stage-paths', { body: { filePaths: [source] } })
  if (!copy) throw new Error('Staging failed')
  return copy
}

/** The browser encodes the file in the background, while the page goes on. */
const readBase64 = (file: File): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => {
      // From `data:text/plain;base64,SGk=` this keeps `SGk=`. Nothing after the comma is right
      // only for a file of 0 bytes.
      const [, base64 = ''] = (reader.result as string).split(',', 2)
      if (base64 || file.size === 0) resolve(base64)
      else reject(new Error(`Empty base64 data for ${file.name}`))
    }
    reader.onerror = () => reject(new Error(`Failed to read file: ${file.name}`))
    reader.readAsDataURL(file)
  })

import type { StagedFile } from '#contract/files'
import { ownRecords } from '../../base/cloud/own-records'
import { fieldsOf, flag, listOf, mapOf, number, text, type Read } from '../../base/read-record'
import { isNew, unconfirmedDrafts, type Draft, type StagedAttachment, type Talks } from './talk-rules'

/** What outlives a reload of the window. */
interface Kept extends Pick<Talks, 'currentSessionKey' | 'isChosen' | 'drafts' | 'awaitedFrom'> {
  /** The talks of these in which nothing was ever sent: the gateway doesn't know them, and needn't be asked. */
  newTalks: readonly string[]
}

const RECORD = 'chat-drafts'

export function keepDrafts(talks: Talks): void {
  const { currentSessionKey, isChosen, sentMessages } = talks
  const drafts = unconfirmedDrafts(talks)
  // A file that hasn't been copied yet can't be read again after a reload. Previews can, and would take long to write with
  // every letter.
  const readyDrafts = Object.entries(drafts).map(([key, draft]) => {
    const ready = draft.attachments.filter(({ status }) => status === 'ready')
    return [key, { ...draft, attachments: ready.map(file => ({ ...file, preview: null })) }]
  })
  const kept: Kept = {
    currentSessionKey,
    isChosen,
    // A question that the gateway may not have is a draft after a reload.
    awaitedFrom: Object.fromEntries(
      Object.entries(talks.awaitedFrom).filter(
        ([key]) => !sentMessages.some(({ sessionKey }) => sessionKey === key),
      ),
    ),
    drafts: Object.fromEntries(readyDrafts) as Kept['drafts'],
    newTalks: [currentSessionKey, ...Object.keys(drafts)].filter(key => isNew(talks, key)),
  }
  ownRecords.setItem(RECORD, JSON.stringify(kept))
}

const readFile: Read<StagedAttachment> = value => {
  const { id, fileName, mimeType, stagedPath, fileSize = 0 } = readFileFields(value) ?? {}
  if (!id || !fileName || !mimeType || !stagedPath) return undefined
  return { id, fileName, mimeType, stagedPath, fileSize, preview: null, status: 'ready', source: stagedPath }
}
const readFileFields = fieldsOf<Omit<StagedFile, 'preview'>>({
  id: text,
  fileName: text,
  mimeType: text,
  fileSize: number,
  stagedPath: text,
})
const readDraft = fieldsOf<Draft>({ text, attachments: listOf(readFile), targetAgentId: text })
const readKept = fieldsOf<Kept>({
  currentSessionKey: text,
  isChosen: flag,
  awaitedFrom: mapOf(number),
  drafts: mapOf(value => {
    const draft = readDraft(value)
    return draft && { text: '', attachments: [], targetAgentId: undefined, ...draft }
  }),
  newTalks: listOf(text),
})

export function keptDrafts(): Partial<Kept> {
  try {
    return readKept(JSON.parse(ownRecords.getItem(RECORD) ?? '{}')) ?? {}
  } catch {
    return {} // damaged
  }
}

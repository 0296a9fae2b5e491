import type { StagedFile } from '#contract/files'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { apiRequest } from '../../base/host/api-request'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { fileNameOf, mimeTypeForPath } from './message-files'

/** A file that goes with the next message. It is first copied to where agents can read it. */
export interface StagedAttachment extends StagedFile {
  status: 'staging' | 'ready' | 'error'
  /** A path on this computer, or a file that was pasted or dropped. */
  source: string | File
  /** Why the file couldn't be copied. */
  error?: string
}

const initial = {
  text: '',
  attachments: [] as readonly StagedAttachment[],
  /** The agent that gets the next message, if not the open talk's own. */
  targetAgentId: undefined as string | undefined,
}

/** The message that the user is writing. It is still there when they come back from another page. */
export const useChatDraft = create(
  combine(initial, (set, get) => {
    const change = (id: string, changes: Partial<StagedAttachment>) =>
      set({ attachments: get().attachments.map(one => (one.id === id ? { ...one, ...changes } : one)) })

    /** Copies one file after another. A file that can't be read doesn't keep the others back. */
    async function stage(attachments: readonly StagedAttachment[]): Promise<void> {
      for (const { id, source } of attachments) {
        try {
          change(id, { ...(await copyOf(source)), id, status: 'ready' })
        } catch (error) {
          console.warn('[chat] A file was not attached:', error)
          change(id, { status: 'error', error: errorWords(error) })
        }
      }
    }

    const attach = (sources: readonly (string | File)[]) => {
      const added = sources.map(placeFor)
      set({ attachments: [...get().attachments, ...added] })
      return stage(added)
    }

    addSessionSteps({ signedOut: () => set(initial) })

    return {
      setText: (text: string) => set({ text }),
      /** Replaces the whole draft, files included, by a text. */
      begin: (text: string) => set({ ...initial, text }),
      /** Puts back a message that couldn't be sent, before what was written since. */
      takeBack: (text: string, attachments: readonly StagedAttachment[]) =>
        set({
          text: [text, get().text].filter(Boolean).join('\n'),
          attachments: [...attachments, ...get().attachments],
        }),
      setTarget: (targetAgentId?: string) => set({ targetAgentId }),
      attach,
      /** Lets the user choose files of this computer. */
      pickFiles: async () => {
        const properties = ['openFile', 'multiSelections'] as const
        const { canceled, filePaths } = await apiRequest('dialog:open', { properties: [...properties] })
        if (!canceled) await attach(filePaths)
      },
      detach: (id: string) => set({ attachments: get().attachments.filter(one => one.id !== id) }),
      retryFailed: () => {
        const failed = get().attachments.filter(({ status }) => status === 'error')
        for (const { id } of failed) change(id, { status: 'staging', error: undefined })
        return stage(failed)
      },
      clear: () => set(initial),
    }
  }),
)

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

async function copyOf(source: string | File): Promise<StagedFile> {
  if (typeof source !== 'string') {
    const { name: fileName, type } = source
    const file = { base64: await readBase64(source), fileName, mimeType: type || 'application/octet-stream' }
    return callRoute<StagedFile>('POST', '/api/files/stage-buffer', file)
  }
  const [copy] = await callRoute<StagedFile[]>('POST', '/api/files/stage-paths', { filePaths: [source] })
  if (!copy) throw new Error('Staging failed')
  return copy
}

/** The browser encodes the file in the background, while the page goes on. */
const readBase64 = (file: File): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => {
      const [, base64 = ''] = (reader.result as string).split(',', 2)
      if (base64 || file.size === 0) resolve(base64)
      else reject(new Error(`Empty base64 data for ${file.name}`))
    }
    reader.onerror = () => reject(new Error(`Failed to read file: ${file.name}`))
    reader.readAsDataURL(file)
  })

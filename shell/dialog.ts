import type {
  Dialog,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  SaveDialogOptions,
} from 'electron'

interface ShownDialog {
  kind: 'error' | 'message' | 'open' | 'save'
  title?: string
  text: string
}

/** A dialog that waits for its answer: a button's number, the files to open, or the path to save to. */
export type OpenDialog =
  | { kind: 'message'; options: MessageBoxOptions }
  | { kind: 'open'; options: OpenDialogOptions }
  | { kind: 'save'; options: SaveDialogOptions }

/** The dialogs shown so far, for tests. */
export const shownDialogs: ShownDialog[] = []
const answers: Partial<Record<ShownDialog['kind'], unknown[]>> = {}
const open: { dialog: OpenDialog; answer: (answer: unknown) => void }[] = []
let tellPerson: (() => void) | undefined

/** Says how the next dialog is answered. Others are cancelled, unless somebody waits for them with `nextDialog`. */
export function answerNextDialog(kind: ShownDialog['kind'], answer: unknown): void {
  ;(answers[kind] ??= []).push(answer)
}

/** Waits until a dialog is open. From the first call on, each stays open until it is answered by `answerDialog`. */
export async function nextDialog(): Promise<OpenDialog> {
  while (!open[0]) await new Promise<void>(resolve => (tellPerson = resolve))
  return open[0].dialog
}

export const answerDialog = (answer: unknown): void => open.shift()?.answer(answer)

/** Returns nothing when the dialog is cancelled. */
async function ask<Answer>(dialog: OpenDialog): Promise<Answer | undefined> {
  const ordered = answers[dialog.kind]?.shift()
  if (ordered !== undefined || !tellPerson) return ordered as Answer | undefined
  return new Promise(resolve => {
    open.push({ dialog, answer: answer => resolve(answer as Answer | undefined) })
    tellPerson?.()
  })
}

function show(dialog: ShownDialog): void {
  shownDialogs.push(dialog)
  console.log(`\n┌ ${dialog.title ?? dialog.kind}\n${dialog.text.replace(/^/gm, '│ ')}\n└`)
}

/** Electron takes the parent window as an optional first argument. */
const optionsOf = <Options>(args: unknown[]) => args.at(-1) as Options

export const dialog: Pick<Dialog, 'showErrorBox' | 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'> = {
  showErrorBox: (title, text) => show({ kind: 'error', title, text }),
  async showMessageBox(...args: unknown[]): Promise<MessageBoxReturnValue> {
    const options = optionsOf<MessageBoxOptions>(args)
    show({ kind: 'message', title: options.title, text: options.message })
    const response = (await ask<number>({ kind: 'message', options })) ?? options.cancelId ?? 0
    return { response, checkboxChecked: false }
  },
  async showOpenDialog(...args: unknown[]) {
    const options = optionsOf<OpenDialogOptions>(args)
    const filePaths = (await ask<string[]>({ kind: 'open', options })) ?? []
    show({ kind: 'open', title: options.title, text: filePaths.join('\n') || 'cancelled' })
    return { canceled: filePaths.length === 0, filePaths }
  },
  async showSaveDialog(...args: unknown[]) {
    const options = optionsOf<SaveDialogOptions>(args)
    const filePath = (await ask<string>({ kind: 'save', options })) ?? ''
    show({ kind: 'save', title: options.title, text: filePath || `${options.defaultPath ?? ''} (cancelled)` })
    return { canceled: !filePath, filePath }
  },
}

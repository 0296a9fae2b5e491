import type { Dialog } from 'electron'

interface ShownDialog {
  kind: 'error' | 'message' | 'open' | 'save'
  title?: string
  text: string
}

/** The dialogs shown so far, for tests. No person sees them: `answerNextDialog` says how the next one is answered. */
export const shownDialogs: ShownDialog[] = []
const answers: Partial<Record<ShownDialog['kind'], unknown[]>> = {}

export function answerNextDialog(kind: ShownDialog['kind'], answer: unknown): void {
  ;(answers[kind] ??= []).push(answer)
}

function show(dialog: ShownDialog): void {
  shownDialogs.push(dialog)
  console.log(`\n┌ ${dialog.title ?? dialog.kind}\n${dialog.text.replace(/^/gm, '│ ')}\n└`)
}

/** Electron takes the parent window as an optional first argument. */
const optionsOf = <Options>(args: unknown[]) => args.at(-1) as Options

export const dialog: Pick<Dialog, 'showErrorBox' | 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'> = {
  showErrorBox: (title, text) => show({ kind: 'error', title, text }),
  async showMessageBox(...args: unknown[]) {
    const { title, message, cancelId = 0 } = optionsOf<Electron.MessageBoxOptions>(args)
    show({ kind: 'message', title, text: message })
    const response = (answers.message?.shift() as number | undefined) ?? cancelId
    return { response, checkboxChecked: false }
  },
  async showOpenDialog(...args: unknown[]) {
    const { title } = optionsOf<Electron.OpenDialogOptions>(args)
    const filePaths = (answers.open?.shift() as string[] | undefined) ?? []
    show({ kind: 'open', title, text: filePaths.join('\n') || 'cancelled' })
    return { canceled: filePaths.length === 0, filePaths }
  },
  async showSaveDialog(...args: unknown[]) {
    const { title, defaultPath } = optionsOf<Electron.SaveDialogOptions>(args)
    const filePath = (answers.save?.shift() as string | undefined) ?? ''
    show({ kind: 'save', title, text: filePath || `${defaultPath ?? ''} (cancelled)` })
    return { canceled: !filePath, filePath }
  },
}

import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { emptyMailForms, type MailForms, type MailTaskKind } from './mail-prompts'

export interface MailTask {
  kind: MailTaskKind
  choose: (kind: MailTaskKind) => void
  forms: MailForms
  change: (forms: Partial<MailForms>) => void
}

const isTaskKind = (name: string | null): name is MailTaskKind =>
  name !== null && Object.hasOwn(emptyMailForms(), name)

/** The mail task that the user is preparing. The page's address can choose its kind, as in "?action=search". */
export function useMailTask(): MailTask {
  const named = useSearchParams()[0].get('action')
  const [seen, setSeen] = useState<string | null>(null)
  const [kind, choose] = useState<MailTaskKind>('compose')
  const [forms, setForms] = useState(emptyMailForms)
  if (named !== seen) {
    setSeen(named)
    if (isTaskKind(named)) choose(named)
  }
  return { kind, choose, forms, change: changes => setForms(before => ({ ...before, ...changes })) }
}

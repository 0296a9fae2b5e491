/*
 * Renders a sheet with a fixed, untranslated heading and nothing else.
 */
import { PageHead, Sheet } from '../shell/components/Page'

export function MailAssistant() {
  return (
    <Sheet>
      <PageHead title="Mail assistant" />
    </Sheet>
  )
}

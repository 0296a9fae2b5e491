import { Sheet } from '../../shell/components/Page'
import './chat.css'
import { ChatWelcome } from './ChatWelcome'

/** A conversation with an agent of the runtime. */
export function Chat() {
  return (
    <Sheet>
      <div className="chat scroll flex flex-col">
        <ChatWelcome />
      </div>
    </Sheet>
  )
}

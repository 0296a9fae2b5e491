import { ArrowUp, Paperclip, X } from 'lucide-react'
import { useEffect, useRef, type ClipboardEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { Chip, Composer, RoundButton } from '../../base/components/Composer'
import { StopIcon } from '../../base/components/icons'
import { useDropZone } from '../../base/components/use-drop-zone'
import { useGatewayRunning } from '../use-gateway'
import { AgentPicker, useTargetAgent } from './AgentPicker'
import { AttachmentList } from './AttachmentList'
import { attach, pickFiles, useChatDraft } from './chat-draft'
import { useChatStore } from './chat-store'
import { COMPOSER_ID } from './composer-focus'
import { GatewayLine } from './GatewayLine'

/** Whether somebody walks through the page with the keyboard. The rail's button that has opened the page doesn't count. */
const isOnTheWay = () => document.querySelector('button:focus-visible:not(nav *)') !== null

/** Where the next message is written, with the files that go with it. */
export function ChatComposer() {
  const { t } = useTranslation('chat')
  const { text, attachments } = useChatDraft()
  const isRunning = useGatewayRunning()
  const sending = useChatStore(state => state.sending)
  const { write, sendMessage, abortRun } = useChatStore.getState()
  const target = useTargetAgent()
  const clearTarget = () => write({ targetAgentId: undefined })
  const { dropping, ...dropZone } = useDropZone(files => void attach(files))
  const field = useRef<HTMLTextAreaElement>(null)
  useEffect(() => {
    if (isRunning && !isOnTheWay()) field.current?.focus()
  }, [isRunning])

  const isReady = attachments.every(({ status }) => status === 'ready')
  const canSend = (text.trim() !== '' || attachments.length > 0) && isReady && isRunning && !sending
  const send = () => {
    if (!canSend) return
    void sendMessage(target?.id)
    field.current?.focus()
  }
  const paste = (event: ClipboardEvent) => {
    const data = event.clipboardData
    const files = [...data.files]
    // Cells of a spreadsheet and words of a document bring a picture of themselves along.
    const isFormattedText = data.types.includes('text/html') && data.getData('text/plain').trim() !== ''
    if (files.length === 0 || isFormattedText) return
    event.preventDefault()
    void attach(files)
  }
  return (
    <div {...dropZone}>
      <Composer
        ref={field}
        id={COMPOSER_ID}
        rows={1}
        aria-label={t('common:sidebar.chat')}
        placeholder={isRunning ? '' : t('composer.gatewayDisconnectedPlaceholder')}
        disabled={!isRunning}
        value={text}
        dropping={dropping}
        onChange={event => write({ text: event.target.value })}
        onKeyDown={event => {
          // A key that is held to delete the text stops at its beginning.
          if (event.key === 'Backspace' && text === '' && !event.repeat) clearTarget()
        }}
        onPaste={paste}
        onSend={send}
        above={
          <>
            <AttachmentList />
            {target && (
              <button
                type="button"
                className="chip target"
                aria-pressed
                title={t('composer.clearTarget')}
                onClick={() => {
                  clearTarget()
                  field.current?.focus()
                }}
              >
                <span className="truncate">{t('composer.targetChip', { agent: target.name })}</span>
                <X className="icon" />
              </button>
            )}
          </>
        }
        tools={
          <>
            <Chip icon={Paperclip} disabled={!isRunning || sending} onClick={() => void pickFiles()}>
              {t('composer.attachFiles')}
            </Chip>
            <AgentPicker disabled={!isRunning || sending} onPicked={() => field.current?.focus()} />
          </>
        }
        action={
          sending ? (
            <RoundButton
              icon={StopIcon}
              label={t('composer.stop')}
              disabled={!isRunning}
              onClick={() => {
                void abortRun()
                field.current?.focus()
              }}
            />
          ) : (
            <RoundButton
              next={canSend}
              icon={ArrowUp}
              label={t('composer.send')}
              disabled={!canSend}
              onClick={send}
            />
          )
        }
      />
      <GatewayLine />
    </div>
  )
}

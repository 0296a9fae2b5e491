/*
 * Shows one picture in a modal dialog that is open for as long as it is mounted. It keeps no state
 * of its own: the Escape key, a click beside the picture and the closing button all end in
 * `onClose`, and the parent must then stop drawing it.
 */
import { FolderOpen, X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { returnKeyboard } from '../../base/components/keyboard-place'
import { apiRequest } from '../../base/host/api-request'
import type { AttachedFile } from './chat-message'
import { isOnThisComputer } from './message-files'

/** A picture over the whole window. */
export function ImageLightbox({
  file: { fileName, preview, filePath },
  onClose,
}: {
  /**
   * Its `preview` is what is drawn large; `filePath` only serves the button that shows the file in
   * its folder.
   */
  file: AttachedFile
  onClose: () => void
}) {
  const { t } = useTranslation('chat')
  return (
    <Dialog.Root open onOpenChange={onClose}>
      <Dialog.Portal>
        <Dialog.Content
          className="overlay lightbox"
          aria-modal
          aria-describedby={undefined}
          onClick={event => {
            // Clicks on the picture and the buttons bubble up to here; without the comparison they
            // would close the dialog, too.
            if (event.target === event.currentTarget) onClose()
          }}
          onCloseAutoFocus={returnKeyboard}
        >
          <Dialog.Title className="sr-only">{fileName}</Dialog.Title>
          <img src={preview} alt={fileName} draggable={false} />
          <div>
            {isOnThisComputer(filePath) && (
              <IconButton
                icon={FolderOpen}
                label={t('showInFolder')}
                onClick={() => void apiRequest('shell:showItemInFolder', filePath)}
              />
            )}
            <IconButton icon={X} label={t('closePicture')} onClick={onClose} />
          </div>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

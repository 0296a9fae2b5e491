import { ChevronLeft, ChevronRight } from 'lucide-react'
import { RadioGroup } from 'radix-ui'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { PptThemePage } from '#contract/meeting-workspace'
import { IconButton } from '../../base/components/Button'
import { SearchInput } from '../../base/components/Input'
import { WaitingLine } from '../../base/components/Waiting'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { meetingWorkspaceApi } from '../workspace-service'

const PAGE_SIZE = 12
const TYPING_MS = 300
/** The cloud chooses a theme. */
const AUTO = 'auto'

/** Lets the user choose the look of a slide deck. The dialog keeps search and choice when it is closed. */
export function PptThemePicker({
  open,
  onClose,
  onConfirm,
}: {
  open: boolean
  onClose: () => void
  onConfirm: (themeId: string | undefined) => void
}) {
  const { t } = useTranslation()
  const [text, setText] = useState('')
  const [start, setStart] = useState(0)
  const [chosen, choose] = useState(AUTO)
  const { page, isFailed, isLoading, forget } = useThemes(open, text.trim(), start)
  const pages = Math.max(1, Math.ceil(page.total / PAGE_SIZE))
  const current = Math.floor(start / PAGE_SIZE) + 1
  const close = () => {
    setStart(0)
    forget()
    onClose()
  }
  return (
    <ModalDialog
      open={open}
      title={t('meetingWorkspace.themes.title')}
      description={t('meetingWorkspace.themes.subtitle')}
      cardClassName="dialog-themes"
      onEscape={close}
      onMaskClick={close}
      footer={
        <div className="dialog-foot">
          <div className="pages">
            <IconButton
              icon={ChevronLeft}
              label={t('meetingWorkspace.themes.previous')}
              disabled={isLoading || current <= 1}
              onClick={() => setStart(Math.max(0, start - PAGE_SIZE))}
            />
            {t('meetingWorkspace.themes.pagination', { current, total: pages, count: page.total })}
            <IconButton
              icon={ChevronRight}
              label={t('meetingWorkspace.themes.next')}
              disabled={isLoading || current >= pages}
              onClick={() => setStart(start + PAGE_SIZE)}
            />
          </div>
          <DialogFooter>
            <DialogButton variant="secondary" onClick={close}>
              {t('meetingWorkspace.actions.cancel')}
            </DialogButton>
            <DialogButton
              onClick={() => {
                onConfirm(chosen === AUTO ? undefined : chosen)
                close()
              }}
            >
              {t('meetingWorkspace.themes.generate')}
            </DialogButton>
          </DialogFooter>
        </div>
      }
    >
      <SearchInput
        label={t('meetingWorkspace.themes.search')}
        value={text}
        onChange={wanted => {
          setText(wanted)
          setStart(0)
        }}
      />
      <RadioGroup.Root
        className="themes"
        aria-label={t('meetingWorkspace.themes.title')}
        aria-busy={isLoading}
        value={chosen}
        onValueChange={choose}
      >
        <RadioGroup.Item value={AUTO} className="theme">
          <span className="theme-picture">{t('meetingWorkspace.themes.random')}</span>
          <span className="theme-name">{t('meetingWorkspace.themes.randomTitle')}</span>
        </RadioGroup.Item>
        {page.items.map(({ id, title, thumbnail }) => (
          <RadioGroup.Item key={id} value={id} className="theme" title={title}>
            <span className="theme-picture">{thumbnail && <img src={thumbnail} alt="" />}</span>
            <span className="theme-name">{title}</span>
          </RadioGroup.Item>
        ))}
        {isLoading && (
          <div className="themes-veil">
            <WaitingLine>{t('meetingWorkspace.themes.loading')}</WaitingLine>
          </div>
        )}
      </RadioGroup.Root>
      {!isLoading && isFailed && <p className="themes-note">{t('meetingWorkspace.themes.error')}</p>}
      {!isLoading && !isFailed && page.items.length === 0 && (
        <p className="themes-note">{t('meetingWorkspace.themes.empty')}</p>
      )}
    </ModalDialog>
  )
}

const NOTHING: PptThemePage = { items: [], total: 0 }
const NOT_ASKED = { wanted: '', page: NOTHING, isFailed: false }

/** One page of the cloud's themes, asked for a moment after the last keystroke. */
function useThemes(open: boolean, keywords: string, start: number) {
  const wanted = `${start} ${keywords}`
  const [found, setFound] = useState(NOT_ASKED)
  useEffect(() => {
    if (!open) return undefined
    const asked = new AbortController()
    const show = (page: PptThemePage, isFailed: boolean) => {
      if (!asked.signal.aborted) setFound({ wanted, page, isFailed })
    }
    const ask = () =>
      meetingWorkspaceApi.listPptThemes({ start, size: PAGE_SIZE, keywords }, asked.signal).then(
        page => show(page, false),
        () => show(NOTHING, true),
      )
    const timer = setTimeout(() => void ask(), keywords ? TYPING_MS : 0)
    return () => {
      clearTimeout(timer)
      asked.abort()
    }
  }, [open, keywords, start, wanted])
  return { ...found, isLoading: found.wanted !== wanted, forget: () => setFound(NOT_ASKED) }
}

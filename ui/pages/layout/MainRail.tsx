/*
 * Turns the section table into rail buttons and marks the one that the path resolves to. The
 * device and meeting stores decide whether a button opens its section or only explains that a
 * device is missing. Opening a section also clears the collapsed setting, which the main layout
 * reads to show the column.
 */
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { toast } from '../../base/chrome/toast'
import { selectLiveSessionId, useLiveMeetingStore } from '../../meetings/live-meeting-store'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useDeviceStore } from '../../base/cloud/device-store'
import { Rail, RailButton } from '../../base/components/Page'
import { Tooltip } from '../../base/components/Tooltip'
import { useSettingsStore } from '../../base/stores/settings-store'
import { resolveNavSection, SIDEBAR_SECTIONS } from './sidebar-sections'

/** The rail at the left, with a button for each section and one for the account. */
export function MainRail() {
  const { t } = useTranslation()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  // One of the table's own objects, so the comparison by identity below works. At `/models` the
  // section found has no button, and none is marked.
  const current = resolveNavSection(pathname)
  const avatar = useAuthStore(state => state.user?.avatar)
  const setCollapsed = useSettingsStore(state => state.setSecondaryNavCollapsed)
  // Only a list that is "there" and empty counts. In any other state the buttons stay usable, so a
  // user isn't told to bind a device before the answer is known.
  const withoutDevice = useDeviceStore(
    ({ boundListState, boundList }) => boundListState === 'there' && boundList.length === 0,
  )
  const isRecording = useLiveMeetingStore(state => selectLiveSessionId(state) !== '')

  // The column is brought back even if the path is already open, so pressing the current section's
  // button undoes a collapse. The account button navigates directly and leaves the setting alone.
  const open = (path: string) => {
    setCollapsed(false)
    void navigate(path)
  }
  const askForDevice = () => {
    toast.info(t('sidebar.bindDeviceFirst'), { id: 'sidebar-bind-device-first' })
  }
  const account = t('sidebar.navAccountBar')
  return (
    <Rail
      foot={
        <Tooltip label={account} side="right">
          <button
            type="button"
            className="avatar"
            aria-label={account}
            onClick={() => void navigate('/general-settings')}
          >
            {avatar && <img src={avatar} alt="" draggable={false} />}
          </button>
        </Tooltip>
      }
    >
      {SIDEBAR_SECTIONS.map(section => {
        // Entries such as `/cron` serve only to resolve paths.
        if (!section.button) return null
        const { label, tooltip = label, icon, needsDevice } = section.button
        // The kit may have been unbound elsewhere while it records: the user must still get to the meeting to end it.
        const dimmed = needsDevice && withoutDevice && !isRecording
        // `dimmed` chooses title and click handler together, so a button that shows the hint never
        // navigates.
        return (
          <NavRailButton
            key={section.path}
            icon={icon}
            current={section === current}
            dimmed={dimmed}
            title={t(dimmed ? 'sidebar.bindDeviceFirst' : tooltip)}
            onClick={dimmed ? askForDevice : () => open(section.path)}
          >
            {t(label)}
          </NavRailButton>
        )
      })}
    </Rail>
  )
}

/** A dimmed button still takes clicks, to say why it is dimmed. */
function NavRailButton({
  title,
  dimmed,
  ...button
}: ComponentProps<typeof RailButton> & { title: string; dimmed: boolean | undefined }) {
  // `aria-disabled` and not `disabled`: a disabled button takes no clicks, and the explanation
  // would never appear. `|| undefined` leaves the attribute out instead of writing "false".
  return (
    <Tooltip label={title} explains={dimmed} side="right">
      <RailButton {...button} aria-disabled={dimmed || undefined} />
    </Tooltip>
  )
}

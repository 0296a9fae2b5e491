import { AudioLines, Library, Webcam } from 'lucide-react'
import { lazy, type ComponentType } from 'react'
import { MeetingColumn } from '../../meetings/page/column/MeetingColumn'
import type { Icon } from '../../base/components/icons'
import { RuntimeColumn } from './RuntimeColumn'

/** A part of the application: the paths that begin with `path`. */
interface SidebarSection {
  path: string
  /** Its button on the rail. Without one, other pages lead there. */
  button?: {
    /** Keys of the dictionary. */
    label: string
    tooltip?: string
    icon: Icon
    /** Of no use before the user has bound a meeting kit. */
    needsDevice?: boolean
  }
  /** What stands between the rail and the page, unless the user has collapsed it. */
  Column?: ComponentType
}

const loadChatHistory = async () => ({
  default: (await import('../../workbench/chat/ChatHistory')).ChatHistory,
})

/** The build setting is compared right here, so that builds without the workbench don't contain these sections. */
const RUNTIME_SECTIONS: readonly SidebarSection[] =
  __SETTINGS__.KELVANE_WORKBENCH === 'true'
    ? [
        { path: '/chat', Column: lazy(loadChatHistory) },
        ...['/models', '/agents', '/channels', '/skills'].map(path => ({ path, Column: RuntimeColumn })),
      ]
    : []

/** All sections, in the order in which the rail shows their buttons. */
export const SIDEBAR_SECTIONS: readonly SidebarSection[] = [
  {
    path: '/devices',
    button: { label: 'sidebar.navDevicesBar', tooltip: 'sidebar.devices', icon: Webcam },
  },
  {
    path: '/meetings',
    button: { label: 'sidebar.navMeetings', icon: AudioLines, needsDevice: true },
    Column: MeetingColumn,
  },
  {
    path: '/meetings/workspace',
    button: { label: 'sidebar.meetingWorkspace', icon: Library, needsDevice: true },
  },
  ...RUNTIME_SECTIONS,
  // Scheduled tasks are opened from the application's menu.
  { path: '/cron' },
]

/** The section with the longest path that `pathname` begins with. */
export function resolveNavSection(pathname: string): SidebarSection | undefined {
  return SIDEBAR_SECTIONS.filter(({ path }) => pathname.startsWith(path)).toSorted(
    (a, b) => b.path.length - a.path.length,
  )[0]
}

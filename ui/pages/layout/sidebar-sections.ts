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

/** Compared here: other builds carry none of it. */
const RUNTIME_SECTIONS: readonly SidebarSection[] =
  __SETTINGS__.KELVANE_WORKBENCH === 'true'
    ? [
        { path: '/chat', Column: lazy(loadChatHistory) },
        ...['/models', '/agents', '/channels', '/skills'].map(path => ({ path, Column: RuntimeColumn })),
      ]
    : []

/** The rail shows them from top to bottom. */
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
  // The application's menu leads there.
  { path: '/cron' },
]

/** The section whose path says most about this one. */
export function resolveNavSection(pathname: string): SidebarSection | undefined {
  return SIDEBAR_SECTIONS.filter(({ path }) => pathname.startsWith(path)).toSorted(
    (a, b) => b.path.length - a.path.length,
  )[0]
}

import { AudioLines, Library, Webcam } from 'lucide-react'
import type { Icon } from '../shell/components/icons'

export interface SidebarSection {
  path: string
  /** Key of its name in the dictionary. */
  label: string
  icon: Icon
}

/** The destinations of the main window's rail, from top to bottom. */
export const SIDEBAR_SECTIONS: readonly SidebarSection[] = [
  { path: '/devices', label: 'sidebar.navDevicesBar', icon: Webcam },
  { path: '/meetings', label: 'sidebar.navMeetings', icon: AudioLines },
  { path: '/meetings/workspace', label: 'sidebar.meetingWorkspace', icon: Library },
]

/** The section a path belongs to: the one that matches the longest part of it. */
export function findSidebarSection(pathname: string): SidebarSection | undefined {
  return SIDEBAR_SECTIONS.filter(({ path }) => pathname.startsWith(path)).toSorted(
    (a, b) => b.path.length - a.path.length,
  )[0]
}

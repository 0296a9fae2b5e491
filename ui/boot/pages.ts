import { lazy, type ComponentType } from 'react'

const loadDevices = () => import('../device/Devices')
const loadMeetings = () => import('../meetings/Meetings')

/** A page whose code is loaded the first time it is shown. */
function page<Name extends string, Props = object>(
  name: Name,
  load: () => Promise<Record<Name, ComponentType<Props>>>,
) {
  return lazy(async () => ({ default: (await load())[name] }))
}

export const MeetingHudSurface = page('MeetingHudSurface', () => import('../meetings/hud/MeetingHudSurface'))
export const IpcMeetingSessionHost = page(
  'IpcMeetingSessionHost',
  () => import('../meetings/session/IpcMeetingSessionHost'),
)
export const LoginDialog = page('LoginDialog', () => import('../pages/login/LoginDialog'))
export const MainLayout = page('MainLayout', () => import('../pages/layout/MainLayout'))
export const SettingsLayout = page('SettingsLayout', () => import('../pages/layout/SettingsLayout'))
export const Devices = page('Devices', loadDevices)
export const Meetings = page('Meetings', loadMeetings)
export const AiWorkspacePage = page('AiWorkspacePage', () => import('../workspace/AiWorkspacePage'))
export const Cron = page('Cron', () => import('../workbench/Cron'))
export const MailAssistant = page('MailAssistant', () => import('../workbench/MailAssistant'))
export const GeneralSettings = page('GeneralSettings', () => import('../pages/settings/GeneralSettings'))
export const Settings = page('Settings', () => import('../pages/settings/Settings'))
export const AccountSettings = page('AccountSettings', () => import('../pages/account/AccountSettings'))
export const CheckUpdates = page('CheckUpdates', () => import('../pages/settings/CheckUpdates'))

/** Fetches the pages a user opens first, so that they are there at the click. A failure shows when they are opened. */
export function prefetchPrimaryPages(): void {
  void Promise.allSettled([loadDevices(), loadMeetings()])
}

import { createElement, lazy, useState, type ComponentType } from 'react'
import { HUD_PATH } from '#contract/meeting-hud'

/** The page that a signed-in user sees first. */
export const FIRST_PATH = '/devices'

/** A page whose code is loaded when it is first shown, unless `prefetch` has loaded it before. */
function page<Name extends string, Props extends object = object>(
  name: Name,
  load: () => Promise<Record<Name, ComponentType<Props>>>,
) {
  let loaded: ComponentType<Props> | undefined
  const prefetch = async () => ({ default: (loaded = (await load())[name]) })
  const Later = lazy(prefetch)
  // A loaded page is drawn without `lazy`, for which React shows a spinner for 300 ms even when nothing is left to load.
  const Page = (props: Props) =>
    createElement(useState(() => loaded ?? Later)[0] as ComponentType<Props>, props)
  return Object.assign(Page, { prefetch })
}

export const MeetingHudSurface = page('MeetingHudSurface', () => import('../meetings/hud/MeetingHudSurface'))
export const MeetingSession = page('MeetingSession', () => import('../meetings/session/MeetingSession'))
export const LoginDialog = page('LoginDialog', () => import('../pages/login/LoginDialog'))
export const MainLayout = page('MainLayout', () => import('../pages/layout/MainLayout'))
export const SettingsLayout = page('SettingsLayout', () => import('../pages/layout/SettingsLayout'))
export const Devices = page('Devices', () => import('../device/Devices'))
export const Meetings = page('Meetings', () => import('../meetings/Meetings'))
export const AiWorkspacePage = page('AiWorkspacePage', () => import('../workspace/views/AiWorkspacePage'))
export const Cron = page('Cron', () => import('../workbench/tasks/Cron'))
export const MailAssistant = page('MailAssistant', () => import('../workbench/mail/MailAssistant'))
export const GeneralSettings = page('GeneralSettings', () => import('../pages/settings/GeneralSettings'))
export const Settings = page('Settings', () => import('../pages/settings/Settings'))
export const AccountSettings = page('AccountSettings', () => import('../pages/account/AccountSettings'))
export const CheckUpdates = page('CheckUpdates', () => import('../pages/settings/CheckUpdates'))

/**
 * The agent runtime's own pages by their paths, in builds that have them. The build setting is compared right here:
 * with an imported constant, the other builds would contain the pages too.
 */
export const WORKBENCH_PAGES: Readonly<Record<string, ComponentType>> =
  __SETTINGS__.KELVANE_WORKBENCH === 'true'
    ? {
        chat: page('Chat', () => import('../workbench/chat/Chat')),
        agents: page('Agents', () => import('../workbench/agents/Agents')),
        channels: page('Channels', () => import('../workbench/channels/Channels')),
        models: page('Models', () => import('../workbench/models/Models')),
        skills: page('Skills', () => import('../workbench/skills/Skills')),
      }
    : {}

/** Loads the code of the first screen while the page is still finding out who has signed in. */
export async function prefetchFirstScreen(path: string, signedIn: boolean): Promise<void> {
  if (path === HUD_PATH) await MeetingHudSurface.prefetch()
  else if (signedIn) {
    await Promise.all([MainLayout.prefetch(), Devices.prefetch()])
    // The cloud may refuse a deleted account. What forgets its data here is loaded by now.
    const { refreshBoundList } = await import('../device/bound-devices')
    // The list of kits isn't awaited; it often arrives before the page that shows it.
    void refreshBoundList()
  } else await LoginDialog.prefetch()
}

/**
 * Loads the pages that the user is likely to open next, and the screen after a sign-in or sign-out, so that they
 * show at once. A failed load shows only when the page is opened.
 */
export function prefetchNextPages(signedIn: boolean): void {
  const next = signedIn ? [Devices, Meetings, LoginDialog] : [MainLayout, Devices, MeetingSession]
  void Promise.allSettled(next.map(page => page.prefetch()))
}

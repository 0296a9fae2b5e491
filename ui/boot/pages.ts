import { createElement, lazy, useState, type ComponentType } from 'react'
import { HUD_PATH } from '#contract/meeting-hud'

/** Where a signed-in user begins. */
export const FIRST_PATH = '/devices'

/** A page whose code is loaded when it is first shown, unless `prefetch` has brought it before. */
function page<Name extends string, Props extends object = object>(
  name: Name,
  load: () => Promise<Record<Name, ComponentType<Props>>>,
) {
  let loaded: ComponentType<Props> | undefined
  const prefetch = async () => ({ default: (loaded = (await load())[name]) })
  const Later = lazy(prefetch)
  // React shows a spinner for 300 ms whenever it has to wait, even if only for a promise that is kept already.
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
 * The agent runtime's own pages by their paths, where the build has them. The setting is compared here: behind an
 * imported constant the pages would be shipped all the same.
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

/** Fetches the first screen while it is still being found out who has signed in. */
export async function prefetchFirstScreen(path: string, signedIn: boolean): Promise<void> {
  if (path === HUD_PATH) await MeetingHudSurface.prefetch()
  else if (signedIn) {
    await Promise.all([
      MainLayout.prefetch(),
      Devices.prefetch(),
      // Nobody waits for the kits; they often arrive before the page that lists them.
      import('../device/bound-devices').then(({ refreshBoundList }) => void refreshBoundList()),
    ])
  } else await LoginDialog.prefetch()
}

/**
 * Fetches what the user opens next, so that it is there at the click. That includes the other side of the sign-in:
 * one screen takes the other's place in one frame. A failure shows when the page is opened.
 */
export function prefetchNextPages(signedIn: boolean): void {
  const next = signedIn ? [Devices, Meetings, LoginDialog] : [MainLayout, Devices, MeetingSession]
  void Promise.allSettled(next.map(page => page.prefetch()))
}

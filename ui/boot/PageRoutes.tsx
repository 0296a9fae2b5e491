import { Navigate, Route, Routes } from 'react-router'
import {
  AccountSettings,
  AiWorkspacePage,
  CheckUpdates,
  Cron,
  Devices,
  FIRST_PATH,
  GeneralSettings,
  MailAssistant,
  MainLayout,
  Meetings,
  Settings,
  SettingsLayout,
  WORKBENCH_PAGES,
} from './pages'

/** These paths lead to the settings, on their own and below "/settings". */
const TO_SETTINGS = ['models', 'agents', 'channels', 'skills'].map(path => (
  <Route key={path} path={path} element={<Navigate to="/settings" replace />} />
))

const WORKBENCH = Object.entries(WORKBENCH_PAGES).map(([path, Page]) => (
  <Route key={path} path={path} element={<Page />} />
))

/** What the signed-in user sees under each path. */
export function PageRoutes() {
  return (
    <Routes>
      <Route path="/setup/*" element={<Navigate to="/meetings" replace />} />
      <Route element={<MainLayout meetings={<Meetings />} />}>
        <Route path="/" element={<Navigate to={FIRST_PATH} replace />} />
        {/* Before the redirects of the same paths, which are for builds without the workbench. */}
        {WORKBENCH}
        <Route path="/chat" element={<Navigate to="/meetings" replace />} />
        {TO_SETTINGS}
        <Route path="/cron" element={<Cron />} />
        {/* The layout draws the meetings page itself, and keeps it mounted. */}
        <Route path="/meetings" element={null} />
        <Route path="/meetings/workspace" element={<AiWorkspacePage />} />
        <Route path="/devices" element={<Devices />} />
        <Route path="/mail-assistant" element={<MailAssistant />} />
        <Route path="/general-settings" element={<GeneralSettings />} />
      </Route>
      <Route path="/settings" element={<SettingsLayout />}>
        <Route index element={<Settings />} />
        <Route path="account" element={<AccountSettings />} />
        <Route path="check-updates" element={<CheckUpdates />} />
        {TO_SETTINGS}
      </Route>
    </Routes>
  )
}

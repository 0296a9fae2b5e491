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

/** Known in both groups of routes. */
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
        {/* Before the ways around them. */}
        {WORKBENCH}
        <Route path="/chat" element={<Navigate to="/meetings" replace />} />
        {TO_SETTINGS}
        <Route path="/cron" element={<Cron />} />
        {/* The layout draws it, and keeps it. */}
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

/*
 * Arranges the steps that draw nothing, the pairing banner, the rail, an optional column and the
 * page. The path picks the column, and a setting can take it away. Column and page have a boundary
 * and a Suspense each, so a column that is still loading doesn't hold up the page. The page area
 * switches between the routed page and the meetings element, which it hides instead of removing.
 */
import { Suspense, useState, type ReactNode } from 'react'
import { Outlet, useLocation } from 'react-router'
import { OFFLINE_BANNER_HEIGHT, OfflineBanner, useOfflineBanner } from '../../base/chrome/OfflineBanner'
import { PageBoundary } from '../../base/chrome/PageBoundary'
import { classes } from '../../base/components/classes'
import { Sheet } from '../../base/components/Page'
import { LoadingSpinner } from '../../base/components/Waiting'
import { useSettingsStore } from '../../base/stores/settings-store'
import { DevicePairingBanner } from './DevicePairingBanner'
import { LAYOUT_STEPS } from './layout-steps'
import { MainRail } from './MainRail'
import { resolveNavSection } from './sidebar-sections'

/**
 * The frame around every page but the settings: the rail, the section's column, the page.
 * The meetings page stays mounted once opened, so that it keeps its state and its jobs go on.
 */
export function MainLayout({ meetings }: { meetings: ReactNode }) {
  const { pathname } = useLocation()
  const collapsed = useSettingsStore(state => state.secondaryNavCollapsed)
  const offline = useOfflineBanner()
  // Undefined when collapsed and also when the section has no column; the frame's class and the
  // grid cell both follow it, so they change together. `/meetings/workspace` finds its own, longer
  // entry and therefore doesn't get the column of `/meetings`.
  const Column = collapsed ? undefined : resolveNavSection(pathname)?.Column
  const belowBanner = { paddingTop: offline.visible ? OFFLINE_BANNER_HEIGHT : 0 }
  return (
    <>
      {LAYOUT_STEPS.map(Step => (
        <Step key={Step.name} />
      ))}
      <DevicePairingBanner />
      <div className={classes('frame relative', Column && 'frame-with-list')}>
        <MainRail />
        {Column && (
          <div className="grid min-h-0" style={belowBanner}>
            <PageBoundary>
              <Suspense>
                <Column />
              </Suspense>
            </PageBoundary>
          </div>
        )}
        <div className="grid min-h-0" style={belowBanner}>
          <PageBoundary frame={Sheet}>
            <Suspense
              fallback={
                <Sheet>
                  <LoadingSpinner size="lg" />
                </Sheet>
              }
            >
              <PageArea meetings={meetings} />
            </Suspense>
          </PageBoundary>
        </div>
        {offline.visible && (
          <OfflineBanner
            className="absolute inset-x-0 top-0 col-start-2 -col-end-1"
            onClose={offline.dismiss}
          />
        )}
      </div>
    </>
  )
}

function PageArea({ meetings }: { meetings: ReactNode }) {
  // Accepts `/meetings` with or without a final slash. `/meetings/workspace` doesn't match and is
  // drawn by the Outlet.
  const onMeetings = /^\/meetings\/?$/.test(useLocation().pathname)
  const [visited, setVisited] = useState(onMeetings)
  // Set while rendering, so the first visit needs no effect to show the page. Nothing sets it
  // back: leaving only changes the class to `hidden`, and the state inside survives until this
  // component is unmounted.
  if (onMeetings && !visited) setVisited(true)
  return (
    <>
      {visited && <div className={onMeetings ? 'contents' : 'hidden'}>{meetings}</div>}
      {!onMeetings && <Outlet />}
    </>
  )
}

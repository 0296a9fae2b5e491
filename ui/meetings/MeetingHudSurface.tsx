/** The floating recording window. */
export function MeetingHudSurface() {
  return <div className="hud-root" />
}

/** "mm:ss", from one hour on "hh:mm:ss". */
export function formatPlaybackTime(seconds: number): string {
  const whole = seconds >= 0 && Number.isFinite(seconds) ? Math.floor(seconds) : 0
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60]
  return (parts[0] ? parts : parts.slice(1)).map(part => String(part).padStart(2, '0')).join(':')
}

/** "75:00": a recording is long in minutes, not in hours. */
export function formatElapsedMinutes(seconds: number): string {
  const whole = Math.floor(seconds)
  return [Math.floor(whole / 60), whole % 60].map(part => String(part).padStart(2, '0')).join(':')
}

import { logRendererInfo } from '../base/host/renderer-log'
import { runWhenIdle } from './idle'

const INTERACTIVE_TIMEOUT_MS = 2000

/** Sets a mark on the page's performance timeline, and measures the time since "app_start". */
function mark(name: string, measure?: string): void {
  try {
    performance.mark(name)
    if (measure) performance.measure(measure, 'app_start', name)
  } catch {
    // The timeline may be full or switched off: that must not stop the start.
  }
}

export const markStart = (): void => mark('app_start')

function observeLongTasks() {
  const tasks = { longTaskCount: 0, longTaskTotalMs: 0, longTaskMaxMs: 0 }
  const observer = new PerformanceObserver(list => {
    for (const { duration } of list.getEntries()) {
      if (duration <= 0) continue
      tasks.longTaskCount += 1
      tasks.longTaskTotalMs += duration
      tasks.longTaskMaxMs = Math.max(tasks.longTaskMaxMs, duration)
    }
  })
  try {
    observer.observe({ entryTypes: ['longtask'] })
  } catch {
    // Not every web view reports long tasks; the numbers stay 0.
  }
  return { tasks, stop: () => observer.disconnect() }
}

/** Writes to the log how long the start took: until the page was idle, and until the first click or key. */
export function recordStartTimings(): () => void {
  const mountedAt = performance.now()
  const sinceMount = () => Math.round(performance.now() - mountedAt)
  const { tasks, stop } = observeLongTasks()
  mark('app_first_render', 'app_start_to_first_render')

  const cancelIdle = runWhenIdle(
    () =>
      requestAnimationFrame(() => {
        mark('app_interactive', 'app_start_to_interactive')
        const record = {
          costMs: sinceMount(),
          longTaskCount: tasks.longTaskCount,
          longTaskTotalMs: Math.round(tasks.longTaskTotalMs),
          longTaskMaxMs: Math.round(tasks.longTaskMaxMs),
        }
        console.info('[perf] interactive', record)
        logRendererInfo('[perf] app_interactive', { scope: 'app_perf', kind: 'interactive', ...record })
      }),
    { timeoutMs: INTERACTIVE_TIMEOUT_MS },
  )

  const listening = new AbortController()
  const firstInput = () => {
    listening.abort()
    mark('app_first_input', 'app_start_to_first_input')
    const costMs = sinceMount()
    console.info('[perf] first_input', { costMs })
    logRendererInfo('[perf] app_first_input', { scope: 'app_perf', kind: 'first_input', costMs })
  }
  for (const event of ['pointerdown', 'keydown']) {
    window.addEventListener(event, firstInput, { capture: true, signal: listening.signal })
  }

  return () => {
    cancelIdle()
    listening.abort()
    stop()
  }
}

import { errorText } from '#contract/error-text'
import type { ChannelView } from '#contract/messaging-channels'
import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../shell/host/host-api'
import { loadCurrent } from '../../shell/load-current'
import { renewableSignal } from '../../shell/renewable-signal'

const initial = {
  jobs: [] as readonly CronJobView[],
  /** There is nothing to show yet. A list that is there is refreshed behind it. */
  loading: false,
  /** Why the last loading failed. */
  error: undefined as string | undefined,
  /** The accounts through which results can go; none where they can't be loaded. */
  channels: [] as readonly ChannelView[],
}

/** The runtime's scheduled tasks, as they were last heard of. */
export const useCronStore = create(
  combine(initial, (set, get) => {
    const loads = renewableSignal()

    const change = (id: string, edit: (job: CronJobView) => CronJobView) =>
      set({ jobs: get().jobs.map(job => (job.id === id ? edit(job) : job)) })

    async function fetchJobs(): Promise<void> {
      const signal = loads.renew()
      set({ loading: get().jobs.length === 0, error: undefined })
      try {
        const load = () => callRoute<CronJobView[]>('GET', '/api/cron/jobs')
        const jobs = await loadCurrent(() => get().jobs, load, signal)
        if (jobs) set({ jobs, loading: false })
      } catch (error) {
        if (!signal.aborted) set({ error: errorText(error), loading: false })
      }
    }

    return {
      /** Never rejects: a failure stands in `error`. */
      fetchJobs,
      fetchChannels: async () => {
        try {
          const answer = await callRoute<{ channels: ChannelView[] }>('GET', '/api/channels/accounts')
          set({ channels: answer.channels })
        } catch (error) {
          console.warn('Failed to load delivery channels:', error)
          set({ channels: [] })
        }
      },
      createJob: async (input: CronJobInput) => {
        const job = await callRoute<CronJobView>('POST', '/api/cron/jobs', input)
        set({ jobs: [...get().jobs, job] })
      },
      updateJob: async (id: string, changes: CronJobInput) => {
        const job = await callRoute<CronJobView>('PUT', pathOf(id), changes)
        change(id, () => job)
      },
      deleteJob: async (id: string) => {
        await callRoute('DELETE', pathOf(id))
        set({ jobs: get().jobs.filter(job => job.id !== id) })
      },
      toggleJob: async (id: string, enabled: boolean) => {
        await callRoute('POST', '/api/cron/toggle', { id, enabled })
        change(id, job => ({ ...job, enabled }))
      },
      /** Runs it at once. */
      triggerJob: async (id: string) => {
        await callRoute('POST', '/api/cron/trigger', { id })
        await fetchJobs()
      },
    }
  }),
)

const pathOf = (id: string) => `/api/cron/jobs/${encodeURIComponent(id)}`

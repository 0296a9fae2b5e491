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

    /** Puts a new or changed task into the list, which may hold it already. */
    async function keep(job: CronJobView): Promise<void> {
      // The runtime has only said that it's done.
      if (!job.id) return fetchJobs()
      const { jobs } = get()
      const place = jobs.findIndex(({ id }) => id === job.id)
      set({ jobs: place < 0 ? [...jobs, job] : jobs.with(place, job) })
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
      createJob: async (input: CronJobInput) => keep(await callRoute('POST', '/api/cron/jobs', input)),
      updateJob: async (id: string, changes: CronJobInput) =>
        keep(await callRoute('PUT', pathOf(id), changes)),
      deleteJob: async (id: string) => {
        await callRoute('DELETE', pathOf(id))
        set({ jobs: get().jobs.filter(job => job.id !== id) })
      },
      toggleJob: async (id: string, enabled: boolean) => {
        await callRoute('POST', '/api/cron/toggle', { id, enabled })
        set({ jobs: get().jobs.map(job => (job.id === id ? { ...job, enabled } : job)) })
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

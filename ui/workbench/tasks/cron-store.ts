import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { callRoute } from '../../base/host/host-api'
import { listLoader, notLoaded } from '../list-loader'

/** The runtime's scheduled tasks, as it last reported them. */
export const useCronStore = create(
  combine({ jobs: [] as readonly CronJobView[], ...notLoaded }, (set, get) => {
    const fetchJobs = listLoader({
      list: () => get().jobs,
      load: () => callRoute('GET /api/cron/jobs'),
      take: jobs => set({ jobs }),
      set,
    })

    /** Puts a new or changed task into the list, which may hold it already. */
    async function keep(job: Partial<CronJobView>): Promise<void> {
      // Some runtimes confirm the change without returning the task.
      if (!isTask(job)) return fetchJobs()
      const { jobs } = get()
      const place = jobs.findIndex(({ id }) => id === job.id)
      set({ jobs: place < 0 ? [...jobs, job] : jobs.with(place, job) })
    }

    return {
      fetchJobs,
      createJob: async (input: CronJobInput) => keep(await callRoute('POST /api/cron/jobs', { body: input })),
      updateJob: async (id: string, changes: CronJobInput) =>
        keep(await callRoute('PUT /api/cron/jobs/*', { at: [id], body: changes })),
      deleteJob: async (id: string) => {
        await callRoute('DELETE /api/cron/jobs/*', { at: [id] })
        set({ jobs: get().jobs.filter(job => job.id !== id) })
      },
      toggleJob: async (id: string, enabled: boolean) => {
        await callRoute('POST /api/cron/toggle', { body: { id, enabled } })
        set({ jobs: get().jobs.map(job => (job.id === id ? { ...job, enabled } : job)) })
        // Only the runtime knows the next run.
        void fetchJobs()
      },
      /** Runs the task at once. */
      triggerJob: async (id: string) => {
        await callRoute('POST /api/cron/trigger', { body: { id } })
        await fetchJobs()
      },
    }
  }),
)

const isTask = (answer: Partial<CronJobView>): answer is CronJobView => Boolean(answer.id)

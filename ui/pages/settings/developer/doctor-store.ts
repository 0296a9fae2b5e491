import type { DoctorRunResult } from '#contract/doctor'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { describeApiError } from '../../../base/host/api-error'
import { askRoute } from '../../../base/host/host-api'

type Mode = DoctorRunResult['mode']

const initial: { running?: Mode | undefined; result?: DoctorRunResult } = {}

/** The doctor can take a minute: it goes on, and its result is kept, while the user looks at another page. */
export const useDoctorStore = create(
  combine(initial, set => ({
    run: async (mode: Mode): Promise<DoctorRunResult> => {
      set({ running: mode })
      const result = await askDoctor(mode)
      set({ running: undefined, result })
      return result
    },
  })),
)

async function askDoctor(mode: Mode): Promise<DoctorRunResult> {
  try {
    // Not `callRoute`: a report with `success: false` is a result, not a failed request.
    return await askRoute('POST /api/app/openclaw-doctor', { body: { mode } })
  } catch (error) {
    return {
      ...{ mode, success: false, exitCode: null, stdout: '', stderr: '' },
      ...{ command: 'openclaw doctor', cwd: '', durationMs: 0, error: describeApiError(error) },
    }
  }
}

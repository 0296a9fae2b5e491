import type { DoctorRunResult } from '#contract/doctor'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { Button } from '../../../shell/components/Button'
import { describeApiError } from '../../../shell/host/api-error'
import { hostApiFetch } from '../../../shell/host/host-api'
import { copyAndTell } from './copy-and-tell'
import { DeveloperBlock } from './DeveloperBlock'
import { doctorResultText, DoctorResult } from './DoctorResult'

type Mode = DoctorRunResult['mode']

/** Keys of the dictionary. */
const TEXTS = {
  diagnose: { run: 'runDoctor', succeeded: 'doctorSucceeded', failed: 'doctorFailed' },
  fix: { run: 'runDoctorFix', succeeded: 'doctorFixSucceeded', failed: 'doctorFixFailed' },
} as const

/** Has the agent runtime look over itself, and shows what it says. */
export function DoctorBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  const [running, setRunning] = useState<Mode>()
  const [result, setResult] = useState<DoctorRunResult>()

  const run = async (mode: Mode) => {
    setRunning(mode)
    const answer = await askDoctor(mode)
    setRunning(undefined)
    setResult(answer)
    if (answer.success) toast.success(t(TEXTS[mode].succeeded))
    else toast.error(answer.error || t(TEXTS[mode].failed))
  }
  return (
    <DeveloperBlock
      title={t('doctor')}
      text={t('doctorDesc')}
      output={result && <DoctorResult result={result} />}
    >
      <div className="button-row">
        {(['diagnose', 'fix'] as const).map(mode => (
          <Button
            key={mode}
            variant="secondary"
            small
            busy={running === mode}
            disabled={running !== undefined && running !== mode}
            onClick={() => void run(mode)}
          >
            {running === mode ? tCommon('status.running') : t(TEXTS[mode].run)}
          </Button>
        ))}
        <Button
          variant="secondary"
          small
          disabled={!result}
          onClick={() =>
            result &&
            void copyAndTell(doctorResultText(result), t('doctorCopied'), 'Failed to copy doctor output')
          }
        >
          {tCommon('actions.copy')}
        </Button>
      </div>
    </DeveloperBlock>
  )
}

async function askDoctor(mode: Mode): Promise<DoctorRunResult> {
  try {
    const body = JSON.stringify({ mode })
    return await hostApiFetch<DoctorRunResult>('/api/app/openclaw-doctor', { method: 'POST', body })
  } catch (error) {
    return {
      ...{ mode, success: false, exitCode: null, stdout: '', stderr: '' },
      ...{ command: 'openclaw doctor', cwd: '', durationMs: 0, error: describeApiError(error) },
    }
  }
}

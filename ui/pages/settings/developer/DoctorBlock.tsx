/*
 * Offers two runs of the doctor, `diagnose` and `fix`, and a button that copies the last result.
 * The run and its result live in the doctor store, not in this component, so they are still there
 * when the user comes back to the page. The outcome is told in a toast, and the full report is
 * drawn below the buttons.
 */
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Button } from '../../../base/components/Button'
import { errorWords } from '../../../base/host/error-words'
import { copyAndTell } from './copy-and-tell'
import { DeveloperBlock } from './DeveloperBlock'
import { useDoctorStore } from './doctor-store'
import { doctorResultText, DoctorResult } from './DoctorResult'

/** Keys of the dictionary. */
const TEXTS = {
  diagnose: {
    run: 'runDoctor',
    succeeded: 'doctorSucceeded',
    failed: 'doctorFailed',
  },
  fix: {
    run: 'runDoctorFix',
    succeeded: 'doctorFixSucceeded',
    failed: 'doctorFixFailed',
  },
} as const

/** Runs the agent runtime's check of itself, its "doctor", and shows the result. */
export function DoctorBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  // `running` holds the mode in progress. It makes that mode's button busy and disables the other
  // one, so the two runs can't be started side by side from here.
  const { running, result, run } = useDoctorStore()

  // Needs no `catch`, because the store turns a failed request into a result with `success: false`
  // and an `error`.
  const runAndTell = async (mode: keyof typeof TEXTS) => {
    const { succeeded, failed } = TEXTS[mode]
    const { success, error } = await run(mode)
    // A specific error is preferred to the general text. A doctor that ran but found problems may
    // come without an `error`, and then the text for the mode is shown.
    if (success) toast.success(t(succeeded))
    else toast.error(error ? errorWords(error) : t(failed))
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
            busyText={tCommon('status.running')}
            disabled={running !== undefined && running !== mode}
            onClick={() => void runAndTell(mode)}
          >
            {t(TEXTS[mode].run)}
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

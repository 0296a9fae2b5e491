/*
 * Presents one doctor run in two forms: as markup for the page and as plain text for the
 * clipboard. Both take the same result object, but the markup is translated, while the text uses
 * fixed English names so that it reads the same in every language. The markup shows the verdict,
 * exit code and duration first, then the command and folder, then both output streams.
 */
import type { DoctorRunResult } from '#contract/doctor'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../../base/components/Badge'
import { Facts } from '../../../base/components/Facts'
import { errorWords } from '../../../base/host/error-words'
import { withLabel } from '../../../base/i18n/with-label'
import { readableDuration } from '../../../base/readable-duration'

/** Keys of the dictionary: for a good result and for a bad one. */
const VERDICTS = {
  diagnose: ['doctorOk', 'doctorIssue'],
  fix: ['doctorFixOk', 'doctorFixIssue'],
} as const

/**
 * Stands in for a blank stream in the copied text, so that a reader can tell that there was no
 * output from a part that got lost.
 */
const EMPTY = '(empty)'

/** The result as text, which the user can send to somebody who helps. */
export const doctorResultText = ({ command, cwd, exitCode, durationMs, stdout, stderr }: DoctorRunResult) =>
  [
    `command: ${command}`,
    `cwd: ${cwd}`,
    `exitCode: ${exitCode}`,
    `durationMs: ${durationMs}`,
    '',
    '[stdout]',
    stdout.trim() || EMPTY,
    '',
    '[stderr]',
    stderr.trim() || EMPTY,
  ].join('\n')

/**
 * The mode chooses a pair of verdicts and `success` the place in it: a `fix` that failed gives
 * index 1, `doctorFixIssue`.
 */
export function DoctorResult({ result }: { result: DoctorRunResult }) {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { mode, success, exitCode, durationMs, command, cwd, error } = result
  // The elements have keys because they stand in arrays, where React and its lint rules expect
  // them.
  const facts: [string, ReactNode][] = [
    [withLabel(t('doctorCommand')), <code key="command">{command}</code>],
    [withLabel(t('doctorWorkingDir')), <code key="folder">{cwd || '-'}</code>],
  ]
  // The row for the error is added only when there is one, so a good run shows just the command
  // and the folder.
  if (error)
    facts.push([
      withLabel(t('doctorError')),
      <span key="error" className="text-danger-text">
        {errorWords(error)}
      </span>,
    ])
  return (
    <>
      <div className="button-row">
        <Badge tone={success ? 'success' : 'danger'}>{t(VERDICTS[mode][success ? 0 : 1])}</Badge>
        <Badge>{withLabel(t('doctorExitCode'), String(exitCode))}</Badge>
        <Badge>{withLabel(t('doctorDuration'), readableDuration(durationMs, 'millisecond'))}</Badge>
      </div>
      <Facts facts={facts} />
      <Output name={t('doctorStdout')} text={result.stdout} />
      <Output name={t('doctorStderr')} text={result.stderr} />
    </>
  )
}

/**
 * Output that is only white space counts as empty and is replaced by a text from the dictionary.
 */
function Output({ name, text }: { name: string; text: string }) {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  return (
    <div>
      <h4>{name}</h4>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it */}
      <pre className="code" tabIndex={0}>
        {text.trim() || t('doctorOutputEmpty')}
      </pre>
    </div>
  )
}

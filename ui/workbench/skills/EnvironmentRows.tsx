import { Plus, Trash2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { Button, IconButton } from '../../base/components/Button'
import { Input } from '../../base/components/Input'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { mapOf, text } from '../../base/read-record'

interface Row {
  /** Identifies the row while its name is still being typed. */
  id: string
  name: string
  value: string
}

const rowOf = (name = '', value = ''): Row => ({ id: crypto.randomUUID(), name, value })

const readEnvironment = mapOf(text)

export const rowsOf = (env: unknown): readonly Row[] =>
  Object.entries(readEnvironment(env) ?? {}).map(([name, value]) => rowOf(name, value))

/** Of two rows with the same name the later one counts. */
export const environmentOf = (rows: readonly Row[]): Record<string, string> =>
  Object.fromEntries(
    rows.filter(({ name }) => name.trim()).map(({ name, value }) => [name.trim(), value.trim()]),
  )

/** Fields for environment variables. Saving them is up to the caller. */
export function EnvironmentRows({
  rows,
  onChange,
}: {
  rows: readonly Row[]
  onChange: (rows: readonly Row[]) => void
}) {
  const { t } = useTranslation('skills', { keyPrefix: 'detail' })
  const { t: tCommon } = useTranslation()
  const change = (id: string, changes: Partial<Row>) =>
    onChange(rows.map(row => (row.id === id ? { ...row, ...changes } : row)))
  return (
    <section className="field">
      <div className="label-line">
        <h3 className="field-label">
          {t('envVars')} {rows.length > 0 && <Badge>{rows.length}</Badge>}
        </h3>
        <Button small variant="quiet" icon={Plus} onClick={() => onChange([...rows, rowOf()])}>
          {t('addVariable')}
        </Button>
      </div>
      {rows.length === 0 && <p className="field-hint">{t('noEnvVars')}</p>}
      {rows.map(({ id, name, value }) => (
        <div key={id} className="skill-variable">
          <Input
            code
            aria-label={t('keyPlaceholder')}
            placeholder={t('keyPlaceholder')}
            value={name}
            {...tidyWords(halfWidth, typed => change(id, { name: typed }))}
          />
          <Input
            code
            aria-label={t('valuePlaceholder')}
            placeholder={t('valuePlaceholder')}
            value={value}
            onChange={event => change(id, { value: event.target.value })}
          />
          <IconButton
            icon={Trash2}
            danger
            label={tCommon('actions.delete')}
            onClick={() => onChange(rows.filter(row => row.id !== id))}
          />
        </div>
      ))}
    </section>
  )
}

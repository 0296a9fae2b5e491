/*
 * Draws the section's heading and then the given blocks in their order, each keyed by its
 * function's name, which must therefore be unique.
 */
import type { ComponentType } from 'react'
import { useTranslation } from 'react-i18next'
import './developer.css'

export function DeveloperSection({ blocks }: { blocks: readonly ComponentType[] }) {
  const { t } = useTranslation('settings')
  return (
    <section className="developer">
      <h2 className="section-title">{t('developer.title')}</h2>
      {blocks.map(Block => (
        <Block key={Block.name} />
      ))}
    </section>
  )
}

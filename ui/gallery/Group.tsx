/*
 * Lays out samples in two levels: a titled section stacks its children, and a row within it wraps
 * them when the width runs out.
 */
import type { ReactNode } from 'react'

export function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid grid-cols-1 gap-3 border-b border-border bg-surface px-8 py-6 text-text">
      <h2 className="text-caption text-text-muted">{title}</h2>
      {children}
    </section>
  )
}

export function Line({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-2.5">{children}</div>
}

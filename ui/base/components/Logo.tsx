import type { CSSProperties } from 'react'

/** The sign of somebody else's product, in the colour of the text around it. Its name stands beside it. */
export const Logo = ({ src }: { src: string }) => (
  <span className="logo" style={{ '--logo': `url("${src}")` } as CSSProperties} />
)

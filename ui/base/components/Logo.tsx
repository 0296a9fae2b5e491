import type { CSSProperties } from 'react'

/** The logo of an outside product, in the colour of the text around it. Put the product's name beside it. */
export const Logo = ({ src }: { src: string }) => (
  <span className="logo" style={{ '--logo': `url("${src}")` } as CSSProperties} />
)

import { ExternalLink as Sign } from 'lucide-react'

/** Opens in the system's browser. */
export const ExternalLink = ({ href, children }: { href: string; children: string }) => (
  <a href={href} target="_blank" rel="noreferrer" className="link">
    {children}
    <Sign className="icon" />
  </a>
)

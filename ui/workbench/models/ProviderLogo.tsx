import { Logo } from '../../base/components/Logo'
import { getProviderIconUrl } from './provider-catalogue'

/** `icon` is shown for a type of provider that has no logo here. */
export function ProviderLogo({ vendorId, icon }: { vendorId: string; icon?: string | undefined }) {
  const logo = getProviderIconUrl(vendorId) ?? (icon ? undefined : getProviderIconUrl('custom'))
  return logo ? <Logo src={logo} /> : <span aria-hidden>{icon}</span>
}

import { Logo } from '../../base/components/Logo'
import { getProviderIconUrl } from './provider-catalogue'

/** `icon` is what the service process knows of a type that has no logo here. */
export function ProviderLogo({ vendorId, icon }: { vendorId: string; icon?: string | undefined }) {
  const logo = getProviderIconUrl(vendorId) ?? (icon ? undefined : getProviderIconUrl('custom'))
  return logo ? <Logo src={logo} /> : <span aria-hidden>{icon}</span>
}

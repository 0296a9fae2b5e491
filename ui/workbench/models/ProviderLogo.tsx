import { Settings } from 'lucide-react'
import { Logo } from '../../shell/components/Logo'
import { getProviderIconUrl, providerTypeOf } from './provider-catalogue'

/** `icon` is what the service process knows of a type that has no logo here. */
export function ProviderLogo({ vendorId, icon }: { vendorId: string; icon?: string | undefined }) {
  const logo = getProviderIconUrl(vendorId)
  if (logo) return <Logo src={logo} />
  if (vendorId === 'custom') return <Settings className="icon icon-20" />
  return icon ?? providerTypeOf(vendorId)?.icon ?? <Settings className="icon icon-20" />
}

import { lookUpChannel } from '#contract/messaging-channels'
import { Logo } from '../../base/components/Logo'
import { CHANNEL_META } from '../channel-meta'

const LOGOS = import.meta.glob<string>('./logos/*.svg', { eager: true, import: 'default' })

/** Decoration that screen readers skip. Put the channel's name beside it. */
export function ChannelIcon({ channelType }: { channelType: string }) {
  const logo = LOGOS[`./logos/${channelType}.svg`]
  return logo ? (
    <Logo src={logo} />
  ) : (
    <span aria-hidden>{lookUpChannel(CHANNEL_META, channelType)?.icon ?? '💬'}</span>
  )
}

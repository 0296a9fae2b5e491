import type { BridgeObjects } from '#contract/bridge'

declare global {
  interface Window extends BridgeObjects {}
}

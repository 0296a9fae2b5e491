/** Decides early whether Python downloads use mirrors. Nothing downloads Python yet. */
export async function warmupNetworkOptimization(): Promise<void> {}

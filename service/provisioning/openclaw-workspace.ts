/** Merges the product's context sections into the agents' workspaces. There are no sections yet. */
export async function ensureTernWickContext(): Promise<void> {}

/** Removes workspace files that hold nothing but our own sections. None were ever written. */
export async function repairTernWickOnlyBootstrapFiles(): Promise<void> {}

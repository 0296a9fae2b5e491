/** Installs the channel plugins that come with the application. None come with it yet. */
export async function ensureAllBundledPluginsInstalled(): Promise<void> {}

/** Writes every account's secret into the runtime's files. There are no accounts yet. */
export async function syncAllProviderAuthToRuntime(): Promise<void> {}

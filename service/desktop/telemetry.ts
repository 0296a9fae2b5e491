/** Product analytics. Nothing is counted yet. */
export async function initTelemetry(): Promise<void> {}

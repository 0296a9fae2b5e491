/** Copies the runtime's built-in skills into its skills folder. There are none. */
export async function ensureBuiltinSkillsInstalled(): Promise<void> {}

/** Copies the skills that come with the application. None come with it yet. */
export async function ensurePreinstalledSkillsInstalled(): Promise<void> {}

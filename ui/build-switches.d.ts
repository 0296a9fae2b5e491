/** "true" where the build has the agent runtime's own pages. */
declare const __KELVANE_WORKBENCH__: string

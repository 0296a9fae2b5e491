/** Known while the pages are built: what they don't need is left out. */
declare const __SETTINGS__: {
  /** "true" where the build has the agent runtime's own pages. */
  readonly KELVANE_WORKBENCH: string
}

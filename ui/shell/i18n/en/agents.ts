/** The agents page. */
export const agents = {
  title: 'Agents',
  addAgent: 'Add Agent',
  inherited: 'Inherited',
  settingsDialog: {
    modelProviderLabel: 'Provider',
    modelLabel: 'Model',
    modelOverrideLabel: 'Model override',
  },
  createDialog: {
    inheritWorkspaceLabel: 'Inherit main agent workspace',
  },
  defaultBadge: 'Default',
}

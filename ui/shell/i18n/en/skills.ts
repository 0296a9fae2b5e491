/** The skills page. */
export const skills = {
  tabs: {
    marketplace: 'Marketplace',
  },
  detail: {
    bundled: 'Bundled',
  },
  source: {
    badge: {
      workspace: 'Workspace',
    },
  },
  title: 'Skills',
  subtitle: 'Browse and manage AI skills',
}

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
  toast: {
    fetchTimeoutError: 'Failed to fetch skills. Please check your connection.',
    fetchRateLimitError: 'Rate limit exceeded. Please try again later.',
    searchTimeoutError:
      'The search timed out. You can download a skill as a ZIP archive from the ClawHub web site and extract it into "{{path}}".',
    searchRateLimitError:
      'Too many searches for now. You can download a skill as a ZIP archive from the ClawHub web site and extract it into "{{path}}".',
    installTimeoutError:
      'The installation timed out. You can download the skill as a ZIP archive from the ClawHub web site and extract it into "{{path}}".',
    installRateLimitError:
      'Too many installations for now. You can download the skill as a ZIP archive from the ClawHub web site and extract it into "{{path}}".',
    /** Every other failure. */
    rateLimitError: 'Skills could not be loaded or changed. Please try again.',
  },
  title: 'Skills',
  subtitle: 'Browse and manage AI skills',
}

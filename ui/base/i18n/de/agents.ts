import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Agents',
  subtitle:
    'Lege Agenten mit eigenen Kanälen, eigenem Workspace und eigenem Modell an. Anweisungen und Anmeldedaten können sie vom Hauptagenten erben. Im Chat kannst du jeden Agenten jederzeit ändern.',
  refresh: 'Aktualisieren',
  addAgent: 'Agent hinzufügen',
  gatewayWarning: 'Das Gateway ist nicht aktiv. Änderungen an Agenten und Kanälen können sich verzögern.',
  defaultBadge: 'Standard',
  inherited: 'geerbt',
  none: 'keine',
  noModel: 'nicht eingerichtet',
  modelLine: 'Modell: {{model}}{{suffix}}',
  channelsLine: 'Kanäle: {{channels}}',
  deleteAgent: 'Agent löschen',
  settings: 'Einstellungen',
  creating: 'Wird erstellt...',
  createDialog: {
    title: 'Agent hinzufügen',
    description: 'Gib dem Agenten einen Namen. Anweisungen und Anmeldedaten kann er vom Hauptagenten erben.',
    nameLabel: 'Name des Agenten',
    namePlaceholder: 'Coding Helper',
    inheritWorkspaceLabel: 'Hauptagenten-Workspace erben',
    inheritWorkspaceDescription: 'Kopiert die Anweisungen des Hauptagenten (SOUL.md, AGENTS.md).',
  },
  deleteDialog: {
    title: 'Agent löschen?',
    message:
      '"{{name}}" in Kelvane löschen? Der Agent wird mitsamt Workspace, Laufzeitdaten und Sitzungsdateien endgültig gelöscht.',
  },
  settingsDialog: {
    title: 'Einstellungen für {{name}}',
    description: 'Ändere den Namen des Agenten und sieh nach, welche Kanäle ihm zugeordnet sind.',
    nameLabel: 'Name des Agenten',
    agentIdLabel: 'Agenten-ID',
    modelLabel: 'Modell',
    modelProviderLabel: 'Anbieter',
    modelProviderEmpty: 'Noch kein Anbieterkonto eingerichtet. Füge auf der Seite „Modelle“ eines hinzu.',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'Eigenes Modell',
    modelOverridePlaceholder: 'Anbieter/Modell (z. B. openrouter/openai/gpt-5.4)',
    saveModelOverride: 'Modell speichern',
    mainAccount: 'Hauptkonto',
    channelsTitle: 'Kanäle',
    channelsDescription:
      'Diese Liste ist schreibgeschützt. Verwalte Kanalkonten und Zuordnungen auf der Seite „Kanäle“.',
    noChannels: 'Diesem Agenten sind noch keine Kanäle zugeordnet.',
    channelsManagedInChannels:
      'Diesem Agenten sind Kanaltypen zugeordnet. Welche Konten es sind, legst du auf der Seite „Kanäle“ fest.',
  },
  removeChannelDialog: {
    title: 'Kanal entfernen?',
    message: '{{name}} in Kelvane entfernen? Dadurch wird die aktuelle Kanalkonfiguration gelöscht.',
  },
  toast: {
    agentCreated: 'Agent erstellt',
    agentCreateFailed: 'Der Agent konnte nicht erstellt werden: {{error}}',
    agentUpdated: 'Agent aktualisiert',
    agentUpdateFailed: 'Der Agent konnte nicht aktualisiert werden: {{error}}',
    agentDeleted: 'Agent gelöscht',
    agentDeleteFailed: 'Der Agent konnte nicht gelöscht werden: {{error}}',
    agentModelIdRequired: 'Gib eine Modell-ID ein',
    agentModelUpdateFailed: 'Das Modell des Agenten konnte nicht geändert werden: {{error}}',
    agentModelResetFailed: 'Das Modell des Agenten konnte nicht zurückgesetzt werden: {{error}}',
    channelAssignFailed: 'Der Kanal konnte nicht zugeordnet werden: {{error}}',
    channelRemoveFailed: 'Der Kanal konnte nicht entfernt werden: {{error}}',
  },
}

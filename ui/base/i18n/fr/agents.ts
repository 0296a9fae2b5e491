import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Agents',
  subtitle:
    "Les agents relient vos canaux à des personnalités ou à des espaces de travail distincts. Leur configuration s'ajuste à tout moment dans le chat.",
  refresh: 'Actualiser',
  addAgent: 'Ajouter un agent',
  gatewayWarning:
    "Le Gateway n'est pas actif. Les modifications des agents ou des canaux peuvent s'appliquer avec retard.",
  defaultBadge: 'par défaut',
  inherited: 'hérité',
  none: 'aucun',
  noModel: 'non configuré',
  modelLine: 'Modèle : {{model}}{{suffix}}',
  channelsLine: 'Canaux : {{channels}}',
  deleteAgent: "Supprimer l'agent",
  settings: 'Paramètres',
  creating: 'Création...',
  createDialog: {
    title: 'Ajouter un agent',
    description:
      "Saisissez un nom pour créer un agent. Si l'option est activée, Kelvane copie les fichiers de consignes de l'agent principal et sa configuration d'authentification.",
    nameLabel: "Nom de l'agent",
    namePlaceholder: 'Assistant de code',
    inheritWorkspaceLabel: "Hériter de l'espace de travail de l'agent principal",
    inheritWorkspaceDescription:
      "Copier les fichiers de consignes (SOUL.md, AGENTS.md) de l'agent principal.",
  },
  deleteDialog: {
    title: "Supprimer l'agent ?",
    message:
      "Supprimer \"{{name}}\" de Kelvane ? L'agent, l'espace de travail que Kelvane gère pour lui, son environnement d'exécution et ses fichiers de session seront définitivement supprimés.",
  },
  settingsDialog: {
    title: 'Paramètres de {{name}}',
    description: "Modifiez le nom de l'agent et consultez les canaux qui lui sont associés.",
    nameLabel: "Nom de l'agent",
    agentIdLabel: "ID de l'agent",
    modelLabel: 'Modèle',
    modelProviderLabel: 'Fournisseur',
    modelProviderEmpty:
      'Aucun compte de fournisseur configuré. Ajoutez-en un dans Paramètres → Fournisseurs IA.',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'Remplacement de modèle',
    modelOverridePlaceholder: 'Fournisseur/modèle (ex: openrouter/openai/gpt-5.4)',
    saveModelOverride: 'Enregistrer le modèle',
    mainAccount: 'Compte principal',
    channelsTitle: 'Canaux',
    channelsDescription:
      'Cette liste est en lecture seule. Gérez les comptes des canaux et les agents liés sur la page Canaux.',
    noChannels: "Aucun canal n'est encore assigné à cet agent.",
    channelsManagedInChannels:
      'Cet agent est lié à des types de canaux. Choisissez les comptes concernés sur la page Canaux.',
  },
  removeChannelDialog: {
    title: 'Supprimer le canal ?',
    message: 'Supprimer {{name}} de Kelvane ? Cela supprime la configuration actuelle du canal.',
  },
  toast: {
    agentCreated: 'Agent créé',
    agentCreateFailed: "Échec de création de l'agent: {{error}}",
    agentUpdated: 'Agent mis à jour',
    agentUpdateFailed: "Échec de mise à jour de l'agent: {{error}}",
    agentDeleted: 'Agent supprimé',
    agentDeleteFailed: "Échec de suppression de l'agent: {{error}}",
    agentModelIdRequired: "L'ID du modèle est requis",
    agentModelUpdateFailed: "Échec de mise à jour du modèle de l'agent: {{error}}",
    agentModelResetFailed: "Échec de réinitialisation du modèle de l'agent: {{error}}",
    channelAssignFailed: "Échec d'assignation du canal: {{error}}",
    channelRemoveFailed: 'Échec de suppression du canal: {{error}}',
  },
}

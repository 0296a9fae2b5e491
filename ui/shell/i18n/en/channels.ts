/** The channels page. */
export const channels = {
  title: 'Messaging Channels',
  addChannel: 'Add Channel',
  account: {
    add: 'Add Account',
    bindAgentLabel: 'Bind Agent',
    setDefault: 'Set as default channel',
    mainAccount: 'Primary account',
    bindingStatus: {
      bound: 'Bound',
    },
    unassigned: 'Unbound',
  },
  dialog: {
    token: 'Token',
    qrCode: 'QR Code',
  },
  meta: {
    telegram: {
      fields: {
        botToken: {
          label: 'Bot Token',
        },
      },
    },
  },
  stats: {
    disconnected: 'Disconnected',
  },
  toast: {
    bindingUpdated: 'Account binding updated',
  },
}

/** The gateway's notices and the device-pairing banner. */
export const gateway = {
  /** Why an answer of an agent has ended too early. `reason` goes into the others where one is known. */
  interrupted: {
    stopped:
      'The answer stopped because the gateway was disconnected or stopped. Continue as soon as it runs again.',
    stoppedByUser: 'The answer stopped because you stopped the gateway.',
    failed: 'The answer was interrupted: the gateway has failed{{reason}}. Try again later.',
    connectionFailed:
      'The answer was interrupted: the connection to the gateway has failed{{reason}}. Try again later.',
    restartFailed: 'The answer was interrupted: the gateway could not be restarted{{reason}}.',
    stopFailed: 'The answer was interrupted: the gateway could not be stopped{{reason}}.',
    reason: ' ({{reason}})',
  },
  notRunning: 'Gateway Not Running',
  devicePairing: {
    repairLocalDevice: 'This computer has to be approved again before its tools can be authorized.',
    repairPairedDevice: 'This device was paired before. Approve it again to continue.',
    waitingApproval: 'Waiting for device pairing approval…',
    defaultScopes: 'Default Permissions',
    title: 'Pairing Authorization Required',
    pendingCount: ' ({{count}} pending)',
    deviceInfo: 'Device: {{device}} · Permissions: {{scopes}}',
    approved: 'Device pairing approved',
    approveFailed: 'Approval failed: {{error}}',
    rejected: 'Device pairing rejected',
    rejectFailed: 'Rejection failed: {{error}}',
    reject: 'Reject',
    rejecting: 'Rejecting…',
    approve: 'Approve',
    approving: 'Approving…',
  },
  warning: 'Gateway is not running.',
  starting: 'Gateway is starting…',
  notRunningDesc: 'Start the Gateway to use this page.',
}

/** The gateway's notices and the device-pairing banner. */
export const gateway = {
  notRunning: 'Gateway Not Running',
  devicePairing: {
    repairLocalDevice: 'OpenClaw must repair the local authorized device to proceed with tool authorization.',
    repairPairedDevice: 'Repair the paired device to continue.',
    waitingApproval: 'Waiting for device pairing approval…',
    defaultScopes: 'Default Permissions',
    title: 'Pairing Authorization Required',
    pendingCount: '({{count}} pending)',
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

/** One id for all network errors, so that ten failed requests show one toast. */
export const NETWORK_ERROR_TOAST_ID = 'http-network-error'

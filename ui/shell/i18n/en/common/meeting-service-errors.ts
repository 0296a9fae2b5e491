/** The meeting service's business codes. */
export const httpBizError = {
  1001: 'Invalid parameter',
  1002: 'Internal error',
  1004: 'Server is busy',
  2001: 'Your login session has expired. Please sign in again.',
  2003: 'No permission',
  3001: 'Session not found',
  4003: 'Recording upload incomplete',
  6001: 'Meeting summary already exists or is being generated',
  6002: 'Meeting summary not found',
  6003: 'ASR is not ready; cannot generate summary',
  7001: 'Storage quota exceeded',
  7103: 'No recording available',
  7104: 'Session has not ended',
  7105: 'ASR for translation is not ready',
  7106: 'ASR text is empty; cannot translate',
}
